// Screens, message boxes and the overlay that waits for the network, as the player meets them.
#include "ui/UIManager.h"

#include "engine/async/Task.h"
#include "engine/device/Clock.h"
#include "engine/ui/KeyInput.h"
#include "engine/ui/PointerInput.h"
#include "tables/TableManager.h"
#include "ui/messages/UIPopupConfirm.h"
#include "ui/ObjectManager.h"
#include "ui/WidgetSetup.h"

#include <gtest/gtest.h>
#include <string>

namespace lantern {
namespace {

// Runs the UIManager with tables and widgets but without a world or a player. The manager is a
// single instance shared by the tests, which is why they end the waits they began.
class UIManagerTest : public testing::Test
{
protected:
    void SetUp() override
    {
        Tables().Load(LanguageType::ENG);
        SetUpWidgets();
        UIManager::Instance().Init();
    }
    void TearDown() override { Scene::Get().Clear(); }

    void Frames(double seconds)
    {
        // The clock moves first, so that scene and scheduler see the new time. Keys are reset
        // after the update, which makes a press last for one frame. Sums of 0.1 aren't exact, so a
        // long wait can be a step off and tests keep a distance from the limits.
        for (double time = 0; time < seconds; time += 0.1) {
            Clock::Get().Advance(0.1);
            Scene::Get().Update();
            Scheduler::Get().Tick(Clock::Get().GetTime(), Clock::Get().GetRealTime());
            KeyInput::Get().EndFrame();
            Scene::Get().EndFrame();
        }
    }
    // The press takes effect in the next frame, so one has to run.
    void PressBack()
    {
        KeyInput::Get().PressBack();
        Frames(0.1);
    }

    UIManager& ui = UIManager::Instance();
};

TEST_F(UIManagerTest, BackKeyAnswersTheMessageBox)
{
    std::string answers;
    ui.ShowPopupOK("first", [&] { answers += "1"; });
    ui.ShowPopupOK("second", [&] { answers += "2"; }); // takes the place of the first
    PressBack();
    // The replaced box must not call its answer; otherwise this would contain a 1.
    EXPECT_EQ(answers, "2");
    EXPECT_EQ(Opened<UIPopupConfirm>(), nullptr);

    ui.ShowPopupYesNo("sure?", [&] { answers += "yes"; });
    PressBack();
    // Back means No here, so "yes" isn't added.
    EXPECT_EQ(answers, "2");
    EXPECT_EQ(Opened<UIPopupConfirm>(), nullptr);

    ui.ShowPopupVersionUpdate("update", [&] { answers += "u"; });
    PressBack();
    // An update can't be declined: the box stays open.
    EXPECT_NE(Opened<UIPopupConfirm>(), nullptr);
}

TEST_F(UIManagerTest, TheNetworkOverlayStaysUntilTheLastOperationEnds)
{
    ui.ShowBlockNetwork(true, NetworkOpKind::SetUser);
    ui.ShowBlockNetwork(true, NetworkOpKind::GetRanking);
    // Ends one kind of operation only; the other keeps the overlay up.
    ui.ShowBlockNetwork(false, NetworkOpKind::SetUser);
    EXPECT_TRUE(ui.CheckBlockType(NetworkOpKind::GetRanking));
    EXPECT_FALSE(ui.CheckBlockType(NetworkOpKind::SetUser));
    ui.ShowPopupOK("below");
    PressBack(); // ignored while the game waits
    EXPECT_NE(Opened<UIPopupConfirm>(), nullptr);
    ui.ShowBlockNetwork(false, NetworkOpKind::GetRanking);
    EXPECT_FALSE(ui.CheckBlockType(NetworkOpKind::GetRanking));
}

TEST_F(UIManagerTest, ShortWaitBlocksTapsWithoutASpinner)
{
    ui.ShowBlockNetwork(true, NetworkOpKind::SetUser);
    const SceneObject* overlay = Scene::Get().Find("UIRoot/PopupParent/UIBlockNetwork");
    const SceneObject* spinner = overlay->Find("imgRotation");
    Frames(0.3);
    EXPECT_EQ(spinner->GetOpacity(), 0);
    // The overlay already takes taps while its spinner is still invisible; after 0.8 seconds in
    // all, the spinner shows.
    EXPECT_EQ(PointerInput::FindTarget({}), overlay);
    Frames(0.5);
    EXPECT_EQ(spinner->GetOpacity(), 1);
    ui.ShowBlockNetwork(false, NetworkOpKind::SetUser);
}

TEST_F(UIManagerTest, WaitingTooLongIsReportedOnceCountedFromTheFirstOperation)
{
    std::string report;
    ui.SetTimeoutHandler([&](const std::string& detail) { report += detail; });
    ui.ShowBlockNetwork(true, NetworkOpKind::SetUser);
    Frames(50);
    ui.ShowBlockNetwork(true, NetworkOpKind::GetRanking);
    EXPECT_EQ(report, "");
    // Now 61 seconds since the first operation but only 11 since the second. Reports are appended,
    // so a repeated one would show up in the comparison.
    Frames(11);
    EXPECT_EQ(report, "Block: 2, SetUser, GetRanking");
    ui.ShowBlockNetwork(false, NetworkOpKind::ReStart, true);
}

TEST_F(UIManagerTest, ClosedScreensAreReusedForTenMinutes)
{
    ObjectManager& objects = ObjectManager::Instance();
    const WeakRef<Component> first = objects.LoadUI("UI/Battle", "TextTest");
    EXPECT_FALSE(first) << "a template without a class isn't a screen";

    ui.ShowPopupOK("a");
    const WeakRef<UIPopupConfirm> box = Opened<UIPopupConfirm>();
    box->OnClickEsc();
    // Closed screens are removed on a change of scene, and only after 600 seconds. At 599 the same
    // box comes back; the next closing starts a new count, and at 601 it is gone.
    Frames(599);
    objects.ChangeGameScene();
    ui.ShowPopupOK("b");
    EXPECT_EQ(box, Opened<UIPopupConfirm>());
    box->OnClickEsc();
    Frames(601);
    objects.ChangeGameScene();
    EXPECT_FALSE(box);
}

} // namespace
} // namespace lantern
