#include "ui/shared/RewardAnimations.h"

#include "battle/BattleModeManager.h"
#include "core/GoodsInfo.h"
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/MainScreen.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

namespace lantern {

namespace {

constexpr Vec2 GoodsSize{84, 84};
constexpr Vec2 Burst{190, 130};  // how far they first fly apart
constexpr float MaxBurstX = 490; // keeps them on the canvas
constexpr float BurstSeconds = 0.25f;
constexpr float Interval = 0.04f; // from one to the next
constexpr float FlightSeconds = 0.45f;
constexpr float GoldenAngle = 2.4f; // spreads any number evenly

constexpr float MaxPopGrowth = 24; // in width, so that long texts pop less

constexpr float GainSeconds = 0.6f;
constexpr int Hops = 3;
constexpr float HopSeconds = 0.4f;
constexpr float MaxHopHeight = 46;
constexpr double LightUpCooldown = 4;

// Restores the size of an object that is hidden during the animation.
class Popped : public Component
{
public:
    void OnHide() override { GetObject().SetScale(1); }
};

std::vector<WeakRef<SceneObject>> flights; // one layer for each call of FlyToCounter

} // namespace

void Pop(SceneObject& object, float scale)
{
    object.GetOrAddComponent<Popped>();
    Tween::Scale(object, scale, 0.05f).OnDone([&object] { Tween::Scale(object, 1, 0.1f); });
}

void FlyToCounter(GoodsType goods, Vec2 from, int count)
{
    UIManager& ui = UIManager::Instance();
    SceneObject* counter = ui.GetLobby() ? ui.GetLobby()->FindCounter(goods) : nullptr;
    if (!counter || !counter->IsActive())
        return;
    SceneObject& layer = ui.GetTfUIEffect().AddChild("FlyingGoods");
    if (ui.GetPopupCount() > 0)
        ui.SetPopupParent(layer); // else they fly behind the lobby's buttons
    std::erase_if(flights, [](const WeakRef<SceneObject>& flight) { return !flight; });
    flights.emplace_back(layer);
    StartRoutine(layer.GetShownScope(), [&layer]() -> Task<> { // above a screen that opens when the reward closes
        co_await Delay(0.05);
        layer.MoveToFront();
    });
    for (int i = 0; i < count; ++i) {
        SceneObject& icon = layer.AddChild("Goods");
        icon.AddComponent<Image>().SetSprite(GetSprite(GameUtil::GetGoodsIconName(goods)));
        icon.SetSizeDelta(GoodsSize);
        icon.SetCanvasPosition(counter->GetCanvasPosition());
        const Vec3 end = icon.GetPosition();
        icon.SetCanvasPosition(from);
        const float angle = GoldenAngle * static_cast<float>(i);
        Vec3 out = icon.GetPosition() + Vec3{Burst.x * std::cos(angle), Burst.y * std::sin(angle), 0};
        out.x = std::clamp(out.x, -MaxBurstX, MaxBurstX);
        const bool bLast = i == count - 1;
        const float wait = Interval * static_cast<float>(i);
        Tween::Move(icon, out, BurstSeconds + wait, Ease::OutCubic)
            .OnDone([&icon, &layer, end, bLast, counter = WeakRef<SceneObject>(*counter)] {
                Tween::Scale(icon, 0.7f, FlightSeconds);
                Tween::Move(icon, end, FlightSeconds, Ease::InSine).OnDone([&icon, &layer, bLast, counter] {
                    if (counter)
                        Pop(*counter);
                    (bLast ? layer : icon).Destroy();
                });
            });
    }
}

void HideFlyingGoods()
{
    for (const WeakRef<SceneObject>& flight : flights)
        if (flight)
            Tween::Fade(*flight, 0, 0.1f);
}

void ShowGain(SceneObject& object)
{
    if (object.Find("Gain"))
        return;
    SceneObject& light = object.AddChild("Gain");
    light.MoveToSibling(0); // behind its other children
    auto& image = light.AddComponent<Image>();
    image.SetSprite(GetSprite("rays_hero"));
    image.SetBlend(Blend::Additive);
    const float size = 2.2f * std::min(object.GetSize().x, object.GetSize().y);
    light.SetSizeDelta({size, size});
    Tween::Value(light, 0, 1, GainSeconds, Ease::OutCubic, [&light](float progress) {
        light.SetScale(0.4f + 0.8f * progress);
        light.SetRotation({0, 0, 60 * progress});
        light.SetOpacity(std::min(1.0f, 2 * (1 - progress)));
    }).OnDone([&light] { light.Destroy(); });
}

void HopForAttention(SceneObject& object)
{
    if (object.Find("Hops"))
        return;
    ShowGain(object);
    SceneObject& hops = object.AddChild("Hops"); // exists while it hops
    const float height = std::min(MaxHopHeight, object.GetSize().y / 3);
    Tween::Value(hops, 0, Hops, Hops * HopSeconds, Ease::Linear,
                 [&object, height, y = object.GetPosition().y](float hop) {
                     object.SetY(y + height * std::abs(std::sin(hop * std::numbers::pi_v<float>)));
                 })
        .OnDone([&hops] { hops.Destroy(); });
}

void LightUpParty()
{
    static double last = -LightUpCooldown;
    const double now = Clock::Get().GetTime();
    if (!BattleDisplay::HasInstance() || now - std::exchange(last, now) < LightUpCooldown)
        return;
    for (const BattleUnit& unit : BattleModeManager::Get().GetTeam(TeamSide::PLAYER))
        if (unit.IsFighting())
            BattleDisplay::Instance().OnEffect(unit, "LightUp", nullptr);
}

void ScopedChangePop::Collect(const SceneObject& object, bool bButtons)
{
    if (!object.IsActiveSelf() || (!bButtons && object.GetComponent<Button>()))
        return;
    if (auto* text = object.GetComponent<Text>())
        m_before.push_back({WeakRef(*text), text->GetText()});
    for (const auto& child : object.GetChildren())
        Collect(*child, bButtons);
}

ScopedChangePop::~ScopedChangePop()
{
    for (const auto& [text, content] : m_before)
        if (text && text->GetText() != content)
            Pop(text->GetObject(), 1 + std::min(0.3f, MaxPopGrowth / std::max(1.0f, text->GetTextSize().x)));
}

} // namespace lantern
