// Whether players can reach everything, in the longest, the widest and the usual window.
#include "engine/motion/Tween.h"
#include "engine/ui/ScrollView.h"
#include "EveryScreen.h"
#include "GameFixture.h"
#include "ui/MainScreen.h"

#include <algorithm>
#include <array>
#include <fmt/ranges.h>
#include <set>

namespace lantern {
namespace {

constexpr std::array Canvases = {Vec2{1080, 1920}, Vec2{1440, 1920}, Vec2{1080, 2520}};
constexpr std::array<Vec2, 5> ButtonPlaces = {{{}, {0, 0.8f}, {0, -0.8f}, {0.8f, 0}, {-0.8f, 0}}};
constexpr float MinPageHeight = 1600; // of buttons that stand for a tap anywhere

// Screens during which the player goes on playing, or taps what is behind them.
constexpr std::array OpenScreens = {"UIPopupDPS", "UIPopupCharEquipProcess", "UIPopupCharCameraProcess", "UILobby"};

// A button that can't be used now, below its cover; or one that waits until a tap has ended an animation.
bool IsCoverOf(const SceneObject& cover, const SceneObject& button)
{
    return cover.GetName() == button.GetName() + "Dimmed" || cover.GetComponent<TapToContinue>();
}

class TouchAreasTest : public GameFixture
{
protected:
    void CheckScreen(const SceneObject& screen)
    {
        std::set<const SceneObject*> tabs;
        do {
            FinishOpening();
            CheckButtons(screen);
        } while (OpenNextTab(screen, tabs));
        if (std::ranges::find(OpenScreens, screen.GetName()) == OpenScreens.end())
            CheckEdges(screen);
    }

    void FinishOpening()
    {
        while (UIManager::Instance().IsBlocked()) // a list is being read
            RunFor(0.1);
        for (SceneObject* canvas : {&Scene::Get().GetRoot(), Scene::Get().GetRoot().Find("UIRoot")})
            canvas->SetSizeDelta(m_canvas);
        for (int i = 0; i < 3; ++i) { // animations start others
            Tween::Update(1);
            Scene::Get().LateUpdate();
        }
    }

    // Taps beside a screen must not reach what is behind it.
    void CheckEdges(const SceneObject& screen)
    {
        for (const Vec2 edge : {Vec2{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}})
            if (!IsHit(screen, edge))
                Report(screen, "doesn't cover the window");
    }

    void CheckButtons(const SceneObject& object)
    {
        if (!object.IsActiveSelf() || object.GetOpacity() <= 0)
            return;
        if (const auto* button = object.GetComponent<Button>(); button && button->IsEnabled())
            CheckButton(object);
        if (const auto* list = object.GetComponent<ScrollView>())
            CheckList(*list);
        for (const auto& child : object.GetChildren())
            CheckButtons(*child);
    }

    void CheckButton(const SceneObject& button)
    {
        for (const SceneObject* parent = button.GetParent(); parent; parent = parent->GetParent())
            if (auto* list = parent->GetComponent<ScrollView>())
                list->ScrollIntoView(button);
        const Box box = button.GetBox();
        const auto isReached = [&](Vec2 place) { // relative to the middle, from -1 to 1
            const SceneObject* target =
                PointerInput::FindTarget(button.GetTransform().Apply(box.Middle() + box.size * place * 0.5f));
            return target && (target->IsWithin(button) || IsCoverOf(*target, button));
        };
        if (std::ranges::none_of(ButtonPlaces, isReached))
            Report(button, "can't be tapped");
        if (box.size.y >= MinPageHeight && !(IsHit(button, {-1, -1}) && IsHit(button, {1, -1})))
            Report(button, "is smaller than the window");
    }

    // Whether a tap at an edge of the window reaches the object; -1 is left or below, 1 right or above.
    bool IsHit(const SceneObject& object, Vec2 edge) const
    {
        const SceneObject* target = PointerInput::FindTarget(m_canvas * edge * 0.49f);
        return target && target->IsWithin(object);
    }

    // Fixed rows are in the layout, so that code has to set the length of their list.
    void CheckList(const ScrollView& list)
    {
        const SceneObject& content = list.GetContent();
        const Box box = content.GetBox();
        const float free = std::max(0.0f, list.GetViewLength() - list.GetContentLength());
        for (const auto& row : content.GetChildren()) {
            const Transform2D toContent = content.GetTransform().Inverse() * row->GetTransform();
            const Vec2 last = row->GetBox().corner + row->GetBox().size * Vec2{list.IsHorizontal() ? 1.0f : 0.0f, 0};
            const Vec2 beyond = toContent.Apply(last) - box.corner - Vec2{box.size.x, 0};
            if (row->IsActiveSelf() && (list.IsHorizontal() ? beyond.x : -beyond.y) > free + Tolerance)
                Report(list.GetObject(), "doesn't scroll to its end");
        }
    }

    void Report(const SceneObject& object, std::string_view fault)
    {
        m_faults.insert(fmt::format("{} {} ({:.0f} x {:.0f})", object.GetPath(), fault, m_canvas.x, m_canvas.y));
    }

    static constexpr float Tolerance = 20; // shadows and frames
    Vec2 m_canvas;
    std::set<std::string> m_faults;
};

TEST_F(TouchAreasTest, EverythingCanBeReached)
{
    SignInAsGuest(); // reading lists requires an account
    for (const char* player : {"starter", "grown"}) {
        LoadPlayer(Player(), ReadPlayerFile(player));
        BattleModeManager::Get().Reset();
        RunFor(1);
        UIManager::Instance().CloseScreens();
        for (const Vec2 canvas : Canvases) {
            m_canvas = canvas;
            CheckScreen(UIManager::Instance().GetLobby()->GetObject());
            VisitEveryScreen([this](const SceneObject& screen) { CheckScreen(screen); });
            Scene::Get().EndFrame();
        }
    }
    EXPECT_EQ(fmt::format("{}", fmt::join(m_faults, "\n")), "");
}

} // namespace
} // namespace lantern
