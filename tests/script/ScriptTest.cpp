// Scripts against a small screen: what they do to it, and what they say where they fail.
#include "engine/script/Script.h"

#include "../core/TempFolder.h"
#include "engine/app/Application.h"
#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "engine/scene/Scene.h"
#include "engine/script/ScriptExtensions.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace lantern {
namespace {

class ScriptTest : public testing::Test
{
protected:
    void SetUp() override
    {
        SceneObject& popup = Scene::Get().GetRoot().AddChild("Popup");
        popup.SetSizeDelta({1080, 1920});
        AddButton(popup, "btnOk", {0, 0});
        SceneObject& label = popup.Find("btnOk")->AddChild("Text");
        label.SetSizeDelta({100, 50});
        label.AddComponent<Text>().SetText("<color=red>Claim</color> all");
        AddButton(popup, "btnHidden", {0, 200}).SetActive(false);
        AddButton(popup, "btnFar", {0, 2000});
        AddButton(popup, "btnCovered", {0, -200});
        AddButton(popup, "Cover", {0, -200});
        AddField(popup);
        ScriptValues()["Clicks"] = [this] { return std::to_string(m_clicks); };
    }
    void TearDown() override
    {
        Application::Get().SetCloseHandler(nullptr);
        ScriptValues().clear();
        Scene::Get().Clear();
    }

    SceneObject& AddButton(SceneObject& parent, const std::string& name, Vec2 position)
    {
        SceneObject& button = parent.AddChild(name);
        button.SetSizeDelta({300, 100});
        button.SetPosition(position);
        Button& component = button.AddComponent<Button>();
        component.SetOnPress([this](int) { m_pressedAt = Clock::Get().GetRealTime(); });
        component.SetOnRelease([this] { m_held = Clock::Get().GetRealTime() - m_pressedAt; });
        component.SetOnClick([this] { ++m_clicks; });
        return button;
    }
    static void AddField(SceneObject& parent)
    {
        SceneObject& field = parent.AddChild("Name");
        field.SetSizeDelta({300, 100});
        field.SetY(400);
        field.AddChild("Text").AddComponent<Text>();
        field.AddChild("Placeholder").AddComponent<Text>();
        field.AddComponent<InputField>();
    }

    // Returns the error message without the name of the script's file.
    std::string Play(const std::string& lines)
    {
        ReplaceFile(m_file, lines);
        Script script(m_file, 1, m_file.parent_path());
        script.Start();
        Application::Get().Run(TimeStep::Fixed);
        script.End();
        const std::string& failure = script.GetFailure();
        return failure.empty() ? "" : failure.substr(m_file.string().size() + 1);
    }

    const TempFolder m_folder;
    const std::filesystem::path m_file = m_folder.path / "script.txt";
    int m_clicks = 0;
    double m_pressedAt = 0;
    double m_held = 0;
};

TEST_F(ScriptTest, PlaysLikeAPlayer)
{
    EXPECT_EQ(Play("# a comment\n\n"
                   "tap Popup/btnOk\n"
                   "tap 0,0\n"
                   "tap btnOk/Text\n"
                   "expect Clicks = 3\n"
                   "expect text Claim all\n"
                   "expect btnOk/Text != Claim\n"
                   "expect hidden btnHidden\n"
                   "expect hidden nothing\n"
                   "tap Name\n"
                   "type Pip of 7 Lanes\n"
                   "expect Name = Pip of 7 Lanes\n"
                   "hold 2 btnOk\n"),
              "");
    EXPECT_NEAR(m_held, 2, 0.05);
}

TEST_F(ScriptTest, SaysWhatIsWrong)
{
    for (const auto& [line, error] : std::initializer_list<std::pair<std::string, std::string>>{
             {"jump", "Unknown command \"jump\"; help lists the commands."},
             {"tap btnNone", "btnNone doesn't exist."},
             {"tap tnOk", "tnOk doesn't exist."},
             {"tap btnHidden", "btnHidden is hidden."},
             {"tap btnFar", "Popup/btnFar is outside the window."},
             {"tap btnCovered", "Popup/btnCovered is covered by Popup/Cover."},
             {"tap Popup", "Popup doesn't react to taps."},
             {"type x", "No text field is active; tap one first."},
             {"wait soon", "Invalid time \"soon\": expected one such as 90, 5m, 26h or 2d."},
             {"expect Clicks > 0", "Clicks is \"0\"."},
             {"expect text Claim none", "No text says \"Claim none\"."},
             {"expect hidden btnOk", "btnOk is shown."},
             {"expect wonders", "Invalid expectation \"wonders\"; help lists the forms."}})
        EXPECT_EQ(Play("wait 1\n" + line + "\nwait 1\n"), "2: " + line + ": " + error);
}

TEST_F(ScriptTest, WaitsForWhatComesSoon)
{
    SceneObject& hidden = *Scene::Get().Find("Popup/btnHidden");
    const auto show = [](SceneObject& object) -> Task<> {
        co_await Delay(2);
        object.SetActive(true);
    };
    show(hidden).Forget();
    EXPECT_EQ(Play("tap btnHidden\nexpect Clicks = 1"), "");
}

TEST_F(ScriptTest, GameCommandsWaitUntilTheyAreReady)
{
    const double start = Clock::Get().GetRealTime();
    ScriptCommands()["count"] = {"", "", [this](const std::string&) { ++m_clicks; },
                                 [start] { return Clock::Get().GetRealTime() > start + 1; }};
    EXPECT_EQ(Play("count\nexpect Clicks = 1\n"), "");
    EXPECT_GT(Clock::Get().GetRealTime(), start + 1);
    ScriptCommands().clear();
}

TEST_F(ScriptTest, AnswersEachTypedLine)
{
    const int keyboard = dup(STDIN_FILENO);
    ReplaceFile(m_file, "wait 1\njump\nrestart\n");
    ASSERT_TRUE(std::freopen(m_file.c_str(), "r", stdin));
    testing::internal::CaptureStdout();
    {
        Script script("-", 1, m_file.parent_path());
        script.Start();
        Application::Get().Run(TimeStep::Fixed);
        script.End();
    }
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "ok\nUnknown command \"jump\"; help lists the commands.\nok\n");
    dup2(keyboard, STDIN_FILENO);
    close(keyboard);
}

TEST_F(ScriptTest, NoticesThatTheGameEndsTooEarly)
{
    EXPECT_EQ(Play("close\n"), "");
    EXPECT_EQ(Play("close\nwait 1\n"), "2: wait 1: The game closed before this line.");
    Application::Get().SetCloseHandler([this] { ++m_clicks; });
    EXPECT_EQ(Play("close\nexpect Clicks = 1\n"), "") << "the game may ask before it closes";
}

TEST_F(ScriptTest, MovesTheDate)
{
    const UtcTime before = Clock::Get().GetUtcNow();
    EXPECT_EQ(Play("skip 26h\n"), "");
    EXPECT_NEAR(std::chrono::duration<double>(Clock::Get().GetUtcNow() - before).count(), 26 * 3600, 1);
}

} // namespace
} // namespace lantern
