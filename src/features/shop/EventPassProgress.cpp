/*
 * Tracks which reward steps of each pass have been claimed. Init builds the steps from the tables
 * and has to run before VisitFields, which only visits passes that exist by then. Progress isn't
 * stored here but read from the profile and the event records whenever it is asked for. Because
 * steps are claimed in order, a pass is saved as just two counts, one for free and one for paid
 * rewards.
 */
#include "features/shop/EventPassProgress.h"

#include "features/events/AttendanceState.h"
#include "features/events/EventStatus.h"
#include "features/events/SevenDayState.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

PassType PassItemState::GetPassType() const
{
    return m_row->GetType();
}

void EventPassProgress::Init()
{
    m_passes.clear();
    // The steps keep table order, and their index is the step number used for claiming. Each one
    // points at its table row, so the rows must outlive it.
    for (const auto& [pass, rows] : Tables().GetPassRows())
        for (const PassLevelRow& row : rows)
            m_passes[pass].emplace_back(row);
}

const EventPassProgress::Steps& EventPassProgress::GetSteps(PassType pass) const
{
    // The shared empty list lets an unknown pass return a reference like the others.
    static const Steps none;
    const auto found = m_passes.find(pass);
    return found != m_passes.end() ? found->second : none;
}

std::int64_t EventPassProgress::GetPassProgress(PassType pass) const
{
    const PlayerProfile& profile = Player().Profile();
    // The range tests rely on the level passes, and likewise the stage passes, being declared
    // consecutively in the enum.
    if (pass >= PassType::LEVEL1 && pass <= PassType::LEVEL10)
        return profile.GetLevel();
    if (pass >= PassType::STAGE1 && pass <= PassType::STAGE10)
        return profile.GetStageBest();
    switch (pass) {
    case PassType::DICE:
        return Player().Events().GetDiceFinishCount();
    case PassType::ROULETTE:
        return static_cast<std::int64_t>(profile.GetUsedGoods(GoodsType::ROULETTE));
    case PassType::REPEAT_EVENT:
        return static_cast<std::int64_t>(profile.GetUsedGoods(GoodsType::REPEAT_EVENT));
    case PassType::SEVENDAY:
        return Player().SevenDay().GetDay();
    case PassType::ATTEND:
        return Player().Attendance().GetDayIndex();
    default:
        break;
    }
    // The passes of event dungeons have the same enumerator names as their events.
    const std::optional<EventType> event = ParseEnum<EventType>(EnumName(pass));
    // A pass whose name matches no event has a progress of 0.
    return event ? Player().Events().GetStageCount(*event) : 0;
}

bool EventPassProgress::IsBought(PassType pass) const
{
    // The number of the pass doubles as its product id. GetBuyCount returns 0 for a product
    // without a record, so such a pass counts as not bought.
    return Player().ShopPurchases().GetBuyCount(ToInt(pass)) > 0;
}

bool EventPassProgress::HasClaimableStep(PassType pass) const
{
    const std::int64_t progress = GetPassProgress(pass);
    const bool bBought = IsBought(pass);
    return std::ranges::any_of(GetSteps(pass), [=](const PassItemState& step) {
        // Buying a pass late makes the paid rewards of steps already reached claimable, even where
        // the free ones are gone.
        return progress >= step.GetRow().GetValue() && (!step.IsFreeReceived() || (bBought && !step.IsPaidReceived()));
    });
}

bool EventPassProgress::HasReceivableLevelOrStageStep() const
{
    return std::ranges::any_of(m_passes, [this](const auto& entry) {
        // Depends on the enum order: level and stage passes must come no later than STAGE10, and
        // the other passes after it.
        return entry.first <= PassType::STAGE10 && HasClaimableStep(entry.first);
    });
}

int EventPassProgress::CountClaimedSteps(PassType pass, bool bFree) const
{
    const Steps& steps = GetSteps(pass);
    // The index of the first unclaimed step equals the number of claimed ones. With steps 0 and 1
    // claimed and 2 open the result is 2; with all claimed it is the size of the list.
    const auto open =
        std::ranges::find_if(steps, [bFree](const PassItemState& step) { return !step.IsReceived(bFree); });
    return static_cast<int>(open - steps.begin());
}

bool EventPassProgress::HasAnyClaimed(PassType pass) const
{
    return std::ranges::any_of(
        GetSteps(pass), [](const PassItemState& step) { return step.IsFreeReceived() || step.IsPaidReceived(); });
}

RewardList EventPassProgress::Receive(PassType pass, int number, bool bFree)
{
    // The number must equal the claimed count, which refuses both a repeat (lower) and a skipped
    // step (higher). Once all steps are claimed the count equals the size, so the size test is
    // what prevents access past the end.
    const auto found = m_passes.find(pass);
    if (found == m_passes.end() || number != CountClaimedSteps(pass, bFree) ||
        number >= static_cast<int>(found->second.size()))
        return {};
    PassItemState& step = found->second[number];
    if (GetPassProgress(pass) < step.GetRow().GetValue() || !(bFree || IsBought(pass)))
        return {};
    // The step is marked before the rewards are handed over, so a caller that drops the returned
    // list loses them for the player.
    step.SetReceived(bFree, true);
    return bFree ? step.GetRow().GetFreeRewards() : step.GetRow().GetPassRewards();
}

RewardList EventPassProgress::ReceiveAll(PassType pass)
{
    RewardList rewards;
    // Goes upwards because each claim is what permits the next one. Refused claims add an empty
    // list, and the free and paid sides advance independently.
    for (int number = 0; number < static_cast<int>(GetSteps(pass).size()); ++number)
        for (const bool bFree : {true, false}) {
            const RewardList paid = Receive(pass, number, bFree);
            rewards.insert(rewards.end(), paid.begin(), paid.end());
        }
    return rewards;
}

// Progress is left alone because it belongs to other records, so steps whose goals are still met
// can be claimed again at once.
void EventPassProgress::ResetPass(PassType pass)
{
    SetClaimedSteps(pass, true, 0);
    SetClaimedSteps(pass, false, 0);
    Player().ShopPurchases().SetBuyCount(ToInt(pass), 0);
}

void EventPassProgress::SetClaimedSteps(PassType pass, bool bFree, int count)
{
    // A count of 2 marks steps 0 and 1 and clears the rest. A count above the number of steps
    // marks them all.
    if (const auto found = m_passes.find(pass); found != m_passes.end())
        for (int number = 0; auto& step : found->second)
            step.SetReceived(bFree, number++ < count);
}

void EventPassProgress::VisitFields(DocumentFields& document)
{
    document.Map("Pass", [this](DocumentFields& fields) {
        // Passes are stored under their enumerator names, so renaming one would lose its saved
        // claims.
        for (const auto& entry : m_passes)
            fields.Map(EnumName(entry.first), [this, pass = entry.first](DocumentFields& steps) {
                steps.Required("Free", CountClaimedSteps(pass, true),
                               [=, this](int count) { SetClaimedSteps(pass, true, count); });
                steps.Required("Pass", CountClaimedSteps(pass, false),
                               [=, this](int count) { SetClaimedSteps(pass, false, count); });
            });
    });
}

} // namespace lantern
