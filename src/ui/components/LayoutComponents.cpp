#include "ui/components/LayoutComponents.h"

#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/motion/Tween.h"
#include "engine/scene3d/Effect.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutNode.h"
#include "engine/ui/PointerTarget.h"
#include "ui/battle/BattleCamera.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/components/ButtonCover.h"
#include "ui/MainScreen.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <cmath>
#include <numbers>
#include <random>
#include <string>

namespace lantern {

namespace {

// Two frames later, so that a screen that closes at once makes no sound.
void PlayOpenSound(const SceneObject& object)
{
    StartRoutine(object.GetShownScope(), []() -> Task<> {
        co_await NextFrame();
        co_await NextFrame();
        SoundService::Instance().PlaySound(SoundId::UI_POPUP_ENABLE);
    });
}

// Opening animation: the screen rises from below.
class OnPopupEnable : public Component
{
public:
    void OnShow() override
    {
        SceneObject& object = GetObject();
        object.SetY(-1000);
        Tween::MoveY(object, 80, 0.05f, Ease::OutSine).OnDone([&object] {
            Tween::MoveY(object, 0, 0.05f, Ease::OutSine);
        });
        PlayOpenSound(object);
    }
};

// Opening animation: the screen grows from its centre.
class OnPopupScale : public Component
{
public:
    void OnCreate() override { m_scale = GetObject().GetScale().x; }
    void OnShow() override
    {
        SceneObject& object = GetObject();
        object.SetScale(0.6f * m_scale);
        Tween::Scale(object, 1.15f * m_scale, 0.05f, Ease::OutSine).OnDone([this, &object] {
            Tween::Scale(object, m_scale, 0.05f);
        });
        PlayOpenSound(object);
    }

private:
    float m_scale = 1;
};

// Rewards that pop in one after the other, at decreasing intervals: `longestWait` limits the delay of the last one.
class PopInTurn : public Component
{
public:
    explicit PopInTurn(double longestWait) : m_longestWait(longestWait) {}

    void OnCreate() override { m_scale = GetObject().GetScale().x; }
    void OnHide() override { GetObject().SetScale(m_scale); }
    void OnShow() override
    {
        SceneObject& object = GetObject();
        object.SetScale(0);
        StartRoutine(object.GetShownScope(), [this, &object, previous = CountPrevious()]() -> Task<> {
            co_await Delay(m_longestWait * (1 - std::exp(-previous * FirstInterval / m_longestWait)));
            co_await Tween::Scale(object, m_scale * 1.2f, 0.09f, Ease::OutSine);
            Tween::Scale(object, m_scale, 0.06f);
        });
    }

private:
    static constexpr double FirstInterval = 0.07;

    int CountPrevious() const
    {
        int count = 0;
        for (const auto& sibling : GetObject().GetParent()->GetChildren()) {
            if (sibling.get() == &GetObject())
                break;
            count += sibling->IsActiveSelf() ? 1 : 0;
        }
        return count;
    }

    double m_longestWait;
    float m_scale = 1;
};

// Animation and sound of buttons: they shrink under the finger, and bounce when tapped.
class OnClickButton : public PointerTarget
{
public:
    OnClickButton(float minScale, float maxScale) : m_minScale(minScale), m_maxScale(maxScale) {}
    void OnCreate() override { m_scale = GetObject().GetScale().x; }
    void OnHide() override { Tween::Scale(GetObject(), m_scale, 0); } // ends a press
    void OnPress(Vec2) override { Tween::Scale(GetObject(), m_scale * m_minScale, 0.2f); }
    void OnRelease(Vec2) override { Tween::Scale(GetObject(), m_scale, 0.2f); }
    void OnCancel() override { Tween::Scale(GetObject(), m_scale, 0.2f); }
    void OnClick() override
    {
        SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
        Tween::Scale(GetObject(), m_scale * m_maxScale, 0.1f, Ease::OutSine).OnDone([this] {
            Tween::Scale(GetObject(), m_scale, 0.05f);
        });
    }

private:
    float m_scale = 1;
    float m_minScale;
    float m_maxScale;
};

// Keeps clear of notches and rounded corners at the upper edge.
class UISafeArea : public Component
{
public:
    void OnCreate() override { m_y = GetObject().GetPosition().y; }
    void OnShow() override { Fit(); }
    void OnUpdate() override { Fit(); }

private:
    void Fit()
    {
        const Box canvas = Window::Get().GetView().GetBox();
        const Box safe = Window::Get().GetSafeArea();
        GetObject().SetY(m_y - (canvas.corner.y + canvas.size.y) + (safe.corner.y + safe.size.y));
    }
    float m_y = 0;
};

// Rotates continuously, also while the game is paused.
class RotationObject : public Component
{
public:
    RotationObject(float Vec3::* axis, float speed) : m_axis(axis), m_speed(speed) {}
    void OnUpdate() override
    {
        const auto seconds = static_cast<float>(Clock::Get().GetUnscaledDelta());
        Vec3 angles = GetObject().GetRotation();
        angles.*m_axis = std::fmod(angles.*m_axis + seconds * m_speed, 360.0f);
        GetObject().SetRotation(angles);
    }

private:
    float Vec3::* m_axis;
    float m_speed;
};

// Fades an image in and out at irregular speed.
class FadeObject : public Component
{
public:
    void OnCreate() override { m_image = GetObject().GetComponent<Image>(); }
    void OnUpdate() override
    {
        if (!m_image)
            return;
        const float step = static_cast<float>(Clock::Get().GetDelta()) * m_speed(m_random);
        const Colour colour = m_image->GetColour();
        const float alpha = colour.a + (m_fadingOut ? -step : step);
        m_image->SetColour(colour.WithAlpha(alpha));
        if (alpha <= 0.2f)
            m_fadingOut = false;
        else if (alpha >= 1)
            m_fadingOut = true;
    }

private:
    Image* m_image = nullptr;
    bool m_fadingOut = true;
    std::minstd_rand m_random;
    std::uniform_real_distribution<float> m_speed{0.5f, 2};
};

// Moves up and down, as a sign that a tap shows more.
class Bob : public Component
{
public:
    void OnCreate() override { m_y = GetObject().GetPosition().y; }
    void OnUpdate() override
    {
        const double periods = Clock::Get().GetRealTime() / PeriodSeconds;
        GetObject().SetY(m_y + Height * static_cast<float>(std::sin(periods * 2 * std::numbers::pi)));
    }

private:
    static constexpr double PeriodSeconds = 1.2;
    static constexpr float Height = 7;
    float m_y = 0;
};

// Follows the position of a sibling, by default the list's content: for objects below the rows that aren't rows.
class FollowScrollTarget : public Component
{
public:
    explicit FollowScrollTarget(std::string sibling) : m_sibling(std::move(sibling)) {}
    void OnLateUpdate() override
    {
        if (!m_target)
            m_target = GetObject().GetParent()->Find(m_sibling);
        if (m_target)
            GetObject().SetPosition(m_target->GetPosition());
    }

private:
    const std::string m_sibling;
    WeakRef<SceneObject> m_target;
};

// Tilts the battle's camera while such a screen covers most of the battle.
class TiltCamera : public Component
{
public:
    void OnShow() override { Count(1); }
    void OnHide() override { Count(-1); }

private:
    static void Count(int change)
    {
        static int screens = 0;
        screens += change;
        if (BattleDisplay::HasInstance())
            BattleDisplay::Instance().GetCamera().SetTilted(screens > 0);
    }
};

// Hides the lobby's buttons while such a screen is open.
class HideControls : public Component
{
public:
    void OnShow() override { Count(1); }
    void OnHide() override { Count(-1); }

private:
    static void Count(int change)
    {
        static int screens = 0;
        screens += change;
        if (MainScreen* lobby = UIManager::Instance().GetLobby())
            lobby->ShowControls(screens == 0);
    }
};

// Plays an effect at the centre of the object in its original size. With a `loopTime` it repeats for so long, and then
// ends with the current repetition.
class EffectLoop : public Component
{
public:
    EffectLoop(std::string name, float loopTime) : m_name(std::move(name)), m_loopTime(loopTime) {}
    void OnShow() override
    {
        auto& effect = GetObject().GetOrAddComponent<Effect>();
        effect.Play(m_name);
        if (m_loopTime <= 0)
            return;
        effect.SetLooping(true);
        StartRoutine(GetObject().GetShownScope(), [&effect, seconds = m_loopTime]() -> Task<> {
            co_await Delay(seconds);
            effect.SetLooping(false);
        });
    }

private:
    const std::string m_name;
    const float m_loopTime;
};

void AddEffect(SceneObject& object, const LayoutComponent& component)
{
    SceneObject& effect = object.AddChild("Effect");
    effect.SetScale(1 / Effect::Unit);
    effect.AddComponent<EffectLoop>(component.values.empty() ? "" : component.values.front(),
                                    component.GetNumber(1, 0));
}

float Vec3::* FindAxis(const LayoutComponent& component)
{
    const std::string axis = component.values.empty() ? "X" : component.values.front();
    return axis == "X" ? &Vec3::x : axis == "Y" ? &Vec3::y : &Vec3::z;
}

} // namespace

void RegisterLayoutComponents()
{
    RegisterLayoutComponent("OnPopupEnable",
                            [](SceneObject& object, const LayoutComponent&) { object.AddComponent<OnPopupEnable>(); });
    RegisterLayoutComponent("OnPopupScale",
                            [](SceneObject& object, const LayoutComponent&) { object.AddComponent<OnPopupScale>(); });
    RegisterLayoutComponent("PopInTurn", [](SceneObject& object, const LayoutComponent& component) {
        object.AddComponent<PopInTurn>(component.GetNumber(0, 0.9f));
    });
    RegisterLayoutComponent("OnClickButton", [](SceneObject& object, const LayoutComponent& component) {
        object.AddComponent<OnClickButton>(component.GetNumber(0, 0.94f), component.GetNumber(1, 1.1f));
    });
    RegisterLayoutComponent("UISafeArea",
                            [](SceneObject& object, const LayoutComponent&) { object.AddComponent<UISafeArea>(); });
    RegisterLayoutComponent("RotationObject", [](SceneObject& object, const LayoutComponent& component) {
        object.AddComponent<RotationObject>(FindAxis(component), component.GetNumber(1, 100));
    });
    RegisterLayoutComponent("Costly",
                            [](SceneObject& object, const LayoutComponent&) { object.AddComponent<Costly>(); });
    RegisterLayoutComponent("TapToContinue",
                            [](SceneObject& object, const LayoutComponent&) { object.AddComponent<TapToContinue>(); });
    RegisterLayoutComponent("Bob", [](SceneObject& object, const LayoutComponent&) { object.AddComponent<Bob>(); });
    RegisterLayoutComponent("FollowScrollTarget", [](SceneObject& object, const LayoutComponent& component) {
        object.AddComponent<FollowScrollTarget>(component.values.empty() ? "Content" : component.values.front());
    });
    RegisterLayoutComponent("Effect", AddEffect);
    RegisterLayoutComponent("HideControls",
                            [](SceneObject& object, const LayoutComponent&) { object.AddComponent<HideControls>(); });
    RegisterLayoutComponent("TiltCamera",
                            [](SceneObject& object, const LayoutComponent&) { object.AddComponent<TiltCamera>(); });
    RegisterLayoutComponent("ButtonCover",
                            [](SceneObject& object, const LayoutComponent&) { object.AddComponent<ButtonCover>(); });
    RegisterLayoutComponent("FadeObject",
                            [](SceneObject& object, const LayoutComponent&) { object.AddComponent<FadeObject>(); });
}

} // namespace lantern
