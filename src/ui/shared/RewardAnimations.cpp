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
constexpr Vec2 Burst{190, 130};      // how far goods are thrown apart first
constexpr float FarthestAside = 490; // so that none leaves the canvas
constexpr float BurstSeconds = 0.25f;
constexpr float Interval = 0.04f; // from one to the next
constexpr float FlightSeconds = 0.45f;
constexpr float GoldenAngle = 2.4f; // spreads any number evenly

constexpr float MostGrowth = 24; // of long words that pop

constexpr float GainSeconds = 0.6f;
constexpr int Hops = 3;
constexpr float HopSeconds = 0.4f;
constexpr float HighestHop = 46;
constexpr double PartyPause = 4;

// Restores the size of an object that is hidden during the animation.
class Popped : public Component
{
public:
    void OnHide() override { GetObject().SetScale(1); }
};

std::vector<WeakRef<SceneObject>> flights; // layers of goods on their way

} // namespace

void Pop(SceneObject& thing, float scale)
{
    thing.GetOrAddComponent<Popped>();
    Tween::Scale(thing, scale, 0.05f).OnDone([&thing] { Tween::Scale(thing, 1, 0.1f); });
}

void FlyToCounter(GoodsType goods, Vec2 from, int count)
{
    UIManager& ui = UIManager::Instance();
    SceneObject* counter = ui.GetLobby() ? ui.GetLobby()->FindCounter(goods) : nullptr;
    if (!counter || !counter->IsActive())
        return;
    SceneObject& layer = ui.GetTfUIEffect().AddChild("FlyingGoods");
    if (ui.GetPopupCount() > 0)
        ui.SetPopupParent(layer); // else they pass behind what stands over the battle
    std::erase_if(flights, [](const WeakRef<SceneObject>& flight) { return !flight; });
    flights.emplace_back(layer);
    StartRoutine(layer.GetShownScope(), [&layer]() -> Task<> { // above what opens now that the reward is closed
        co_await Delay(0.05);
        layer.MoveToFront();
    });
    for (int i = 0; i < count; ++i) {
        SceneObject& thing = layer.AddChild("Goods");
        thing.AddComponent<Image>().SetSprite(GetSprite(GameUtil::GetGoodsIconName(goods)));
        thing.SetSizeDelta(GoodsSize);
        thing.SetCanvasPosition(counter->GetCanvasPosition());
        const Vec3 end = thing.GetPosition();
        thing.SetCanvasPosition(from);
        const float angle = GoldenAngle * static_cast<float>(i);
        Vec3 out = thing.GetPosition() + Vec3{Burst.x * std::cos(angle), Burst.y * std::sin(angle), 0};
        out.x = std::clamp(out.x, -FarthestAside, FarthestAside);
        const bool bLast = i == count - 1;
        const float wait = Interval * static_cast<float>(i);
        Tween::Move(thing, out, BurstSeconds + wait, Ease::OutCubic)
            .OnDone([&thing, &layer, end, bLast, counter = WeakRef<SceneObject>(*counter)] {
                Tween::Scale(thing, 0.7f, FlightSeconds);
                Tween::Move(thing, end, FlightSeconds, Ease::InSine).OnDone([&thing, &layer, bLast, counter] {
                    if (counter)
                        Pop(*counter);
                    (bLast ? layer : thing).Destroy();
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

void ShowGain(SceneObject& thing)
{
    if (thing.Find("Gain"))
        return;
    SceneObject& light = thing.AddChild("Gain");
    light.MoveToSibling(0); // behind whatever stands on the thing
    auto& image = light.AddComponent<Image>();
    image.SetSprite(GetSprite("rays_hero"));
    image.SetBlend(Blend::Additive);
    const float size = 2.2f * std::min(thing.GetSize().x, thing.GetSize().y);
    light.SetSizeDelta({size, size});
    Tween::Value(light, 0, 1, GainSeconds, Ease::OutCubic, [&light](float part) {
        light.SetScale(0.4f + 0.8f * part);
        light.SetRotation({0, 0, 60 * part});
        light.SetOpacity(std::min(1.0f, 2 * (1 - part)));
    }).OnDone([&light] { light.Destroy(); });
}

void HopForAttention(SceneObject& thing)
{
    if (thing.Find("Hops"))
        return;
    ShowGain(thing);
    SceneObject& hops = thing.AddChild("Hops"); // there while it hops
    const float height = std::min(HighestHop, thing.GetSize().y / 3);
    Tween::Value(hops, 0, Hops, Hops * HopSeconds, Ease::Linear,
                 [&thing, height, y = thing.GetPosition().y](float hop) {
                     thing.SetY(y + height * std::abs(std::sin(hop * std::numbers::pi_v<float>)));
                 })
        .OnDone([&hops] { hops.Destroy(); });
}

void LightUpParty()
{
    static double last = -PartyPause;
    const double now = Clock::Get().GetTime();
    if (!BattleDisplay::HasInstance() || now - std::exchange(last, now) < PartyPause)
        return;
    for (const BattleUnit& unit : BattleModeManager::Get().GetTeam(TeamSide::PLAYER))
        if (unit.IsFighting())
            BattleDisplay::Instance().OnEffect(unit, "LightUp", nullptr);
}

void ScopedChangePop::Collect(const SceneObject& part, bool bButtons)
{
    if (!part.IsActiveSelf() || (!bButtons && part.GetComponent<Button>()))
        return;
    if (auto* text = part.GetComponent<Text>())
        m_before.push_back({WeakRef(*text), text->GetText()});
    for (const auto& child : part.GetChildren())
        Collect(*child, bButtons);
}

ScopedChangePop::~ScopedChangePop()
{
    for (const auto& [text, words] : m_before)
        if (text && text->GetText() != words)
            Pop(text->GetObject(), 1 + std::min(0.3f, MostGrowth / std::max(1.0f, text->GetTextSize().x)));
}

} // namespace lantern
