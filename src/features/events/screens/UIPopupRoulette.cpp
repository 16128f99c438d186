#include "features/events/screens/UIPopupRoulette.h"

#include "core/constants/Chance.h"
#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "core/Random.h"
#include "core/TextId.h"
#include "engine/motion/Tween.h"
#include "features/events/screens/UIPopupRouletteRateInfo.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace lantern {

LANTERN_SCREEN(UIPopupRoulette);

namespace {

constexpr std::array Pages = {
    PageRow{.make = MakePage<RoulettePage>,
            .hasNotification = [] { return Player().Profile().GetGoods(GoodsType::ROULETTE) >= 1; }},
    MissionsTab<QuestType::ROULETTE>, PassTab<GetPass<EventType::ROULETTE>, TextId::TicketsSpent>};
constexpr std::array Goods = {EventScreen::GoodsLabel{"Goods/Goods/Text", GoodsType::ROULETTE}};

constexpr AutoOption AllTickets{&GameOptions::GetRoulettePlayAll, &GameOptions::SetRoulettePlayAll};

constexpr int SlotCount = GameConstants::RouletteSlotCount;
constexpr int NoSlot = -1;
constexpr float SlotAngle = 360.0f / SlotCount;
constexpr float SlotRadius = 346; // to their centres
constexpr int Turns = 2;          // full ones before the winning slot
constexpr float TurnSeconds = 2.4f;
constexpr double PauseSeconds = 0.5; // before the reward is shown
constexpr float SharpAngle = 15;     // the last part of a spin
constexpr float BlurAngle = 30;      // in which the blur appears, and disappears

} // namespace

// --- a slot ---

void UIPopupRouletteItem::Reset(const RouletteSlotRow& slot)
{
    const RewardEntry& reward = slot.GetRewards().front();
    Find<Image>("Bg").SetSprite(GetRarityFrame(slot.GetRarity()));
    Find<Image>("Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(reward.GetGoodsType())));
    SetText("Text", GameUtil::FormatThousands(reward.GetMaxCount()));
}

void UIPopupRouletteItem::ShowFade() const
{
    auto& fade = Find<Image>("Fade");
    fade.GetObject().SetActive(true);
    fade.SetAlpha(0.95f);
    Tween::Alpha(fade, 0, 0.3f, Ease::InSine);
}

// --- the wheel ---

RoulettePage::RoulettePage() : ChancePage(GoodsType::ROULETTE, AllTickets) {}

void RoulettePage::OnCreate()
{
    ChancePage::OnCreate();
    m_wheel = &Find("Board/Wheel");
    for (int slot = 0; slot < SlotCount; ++slot)
        m_slots.push_back(&Find(fmt::format("Board/Roulette/UIPopupRouletteItem ({})", slot + 1))
                               .AddComponent<UIPopupRouletteItem>());
    Find<Button>("btnRate").SetOnClick([] { Open<UIPopupRouletteRateInfo>(); });
}

void RoulettePage::Refresh(ListScroll scroll)
{
    ChancePage::Refresh(scroll);
    for (int slot = 0; slot < SlotCount; ++slot)
        m_slots[slot]->Reset(Tables().GetRouletteBoardRow(slot));
    if (scroll == ListScroll::ToStart)
        Select(NoSlot);
}

void RoulettePage::SetAngle(float degrees)
{
    m_angle = std::fmod(degrees, 360.0f);
    m_wheel->SetRotation({0, 0, -m_angle});
    const Vec3& middle = m_wheel->GetPosition();
    for (int slot = 0; slot < SlotCount; ++slot) { // slots stay upright
        const float angle = (m_angle + SlotAngle * static_cast<float>(slot)) * std::numbers::pi_v<float> / 180;
        m_slots[slot]->GetObject().SetPosition(
            Vec2{middle.x + SlotRadius * std::sin(angle), middle.y + SlotRadius * std::cos(angle)});
    }
}

// At full speed the fields and slots would flicker, which can cause seizures.
void RoulettePage::SetBlur(float blur) const
{
    Find("Board/Blur").SetOpacity(0.9f * blur);
    Find("Board/Roulette").SetOpacity(1 - blur);
}

int RoulettePage::FindTop() const
{
    return (SlotCount - static_cast<int>(std::lround(m_angle / SlotAngle))) % SlotCount;
}

void RoulettePage::Select(int slot)
{
    if (m_selected != NoSlot)
        m_slots[m_selected]->ShowSelect(false);
    m_selected = slot;
    if (slot != NoSlot)
        m_slots[slot]->ShowSelect(true);
}

RoulettePage::Rolls RoulettePage::Roll(Random& random, int count) const
{
    std::vector<float> rates;
    for (const RouletteSlotRow& slot : Tables().GetRouletteSlots())
        rates.push_back(slot.GetRate());
    Rolls won;
    for (int spin = 0; spin < count; ++spin)
        if (const int slot = PickByRate(rates, random.NextPercent()); slot >= 0)
            won.push_back(slot);
    return won;
}

RewardList RoulettePage::ApplyRolls(const Rolls& slots)
{
    RewardList rewards;
    for (const int slot : slots)
        rewards.push_back(Tables().GetRouletteBoardRow(slot).GetRewards().front());
    return rewards;
}

Task<> RoulettePage::ShowAsync(Rolls slots)
{
    return slots.size() == 1 ? SpinTo(slots.front()) : ShowInSequence(std::move(slots));
}

// Spins the wheel, which slows down until the slot is at the pointer. Highlights the slots that pass the pointer.
Task<> RoulettePage::SpinTo(int slot)
{
    const float target = 360 - SlotAngle * static_cast<float>(slot);
    const float turn = std::fmod(target - m_angle + 360, 360.0f) + 360 * Turns;
    const auto show = [this, start = m_angle, end = m_angle + turn](float degrees) {
        SetAngle(degrees);
        SetBlur(std::clamp(std::min(degrees - start, end - degrees - SharpAngle) / BlurAngle, 0.0f, 1.0f));
        if (FindTop() == m_selected)
            return;
        Select(FindTop());
        SoundService::Instance().PlaySound(SoundId::UI_ROULETTE1);
    };
    co_await Tween::Value(GetObject(), m_angle, m_angle + turn, TurnSeconds, Ease::OutCubic, show);
    Select(slot);
    m_slots[slot]->ShowFade();
    SoundService::Instance().PlaySound(SoundId::UI_ROULETTE2);
    co_await Delay(PauseSeconds);
}

Task<> RoulettePage::ShowInSequence(Rolls slots)
{
    const size_t shown = std::min<size_t>(slots.size(), MaxShown);
    for (size_t index = slots.size() - shown; index < slots.size(); ++index) {
        Select(slots[index]);
        m_slots[slots[index]]->ShowFade();
        SoundService::Instance().PlaySound(SoundId::UI_ROULETTE2);
        co_await Delay(0.01);
    }
}

UIPopupRoulette::UIPopupRoulette() : EventScreen(Pages, Goods) {}

} // namespace lantern
