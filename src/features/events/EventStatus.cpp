/*
 * Keeps the player's position and laps on the dice board and the stages cleared in event dungeons,
 * and decides whether an event is open. That takes a date window containing the server's date, and
 * something to claim or play according to the player's pass, quest, shop and goods records. Clear
 * has to run before loading, because it creates the map entries that VisitFields walks.
 */
#include "features/events/EventStatus.h"

#include "core/constants/Chance.h"
#include "core/constants/Dungeons.h"
#include "core/GameDate.h"
#include "features/events/QuestProgressBook.h"
#include "features/shop/EventPassProgress.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/shared/Growth.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

namespace {

bool IsEventDungeon(EventType event)
{
    // Relies on the enum keeping the event dungeons in one unbroken run.
    return event >= EventType::EVENT_DUNGEON01 && event <= EventType::EVENT_DUNGEON09;
}

} // namespace

void EventStatus::Clear()
{
    m_diceIndex = 0;
    m_diceFinishCount = 0;
    m_stageCounts.clear();
    for (const EventType event : EnumMembers<EventType>())
        if (IsEventDungeon(event))
            m_stageCounts[event] = 0;
}

void EventStatus::SetDiceIndex(int cell)
{
    // Loaded values pass through here too. With N cells, -1 becomes 0 and N becomes N - 1, so the
    // table is asked for a cell on the board.
    m_diceIndex = std::clamp(cell, 0, GameConstants::DiceBoardCellCount - 1);
}

const DiceBoardRow& EventStatus::GetDiceBoardCell() const
{
    return Tables().GetDiceBoardRow(m_diceIndex);
}

int EventStatus::GetStageCount(EventType event) const
{
    const auto found = m_stageCounts.find(event);
    return found != m_stageCounts.end() ? found->second : 0;
}

void EventStatus::SetStageCount(EventType event, int count)
{
    // Other events are ignored, which keeps them out of the map and so out of the saved document.
    if (IsEventDungeon(event))
        m_stageCounts[event] = count;
}

bool EventStatus::IsInWindow(EventType event)
{
    const EventRow* row = Tables().GetEvent(event);
    return row && DateWindow{row->GetStartDate(), row->GetEndDate()}.Contains(GameUtil::GetServerDateKey());
}

bool EventStatus::IsEventOpen(EventType event) const
{
    if (!IsInWindow(event))
        return false;
    const PlayerProfile& profile = Player().Profile();
    const QuestProgressBook& quests = Player().Quests();
    const ShopPurchaseState& shop = Player().ShopPurchases();
    // The row can be used unchecked, because IsInWindow has already returned false for an event
    // without one. A claimable pass step is enough, whatever the kind of event.
    if (Player().PassProgress().HasClaimableStep(Tables().GetEvent(event)->GetPassType()))
        return true;
    switch (event) {
    case EventType::REPEAT_EVENT:
        return quests.HasCompleteQuest(QuestType::REPEAT_EVENT) || shop.HasAvailableFreeProduct(ShopType::REPEAT_EVENT);
    case EventType::ROULETTE:
        return profile.GetGoods(GoodsType::ROULETTE) > 0 || quests.HasCompleteQuest(QuestType::ROULETTE);
    case EventType::DICE:
        return profile.GetGoods(GoodsType::DICE) > 0 || quests.HasCompleteQuest(QuestType::DICE) ||
               shop.HasAvailableFreeProduct(ShopType::DICE_POINT);
    default:
        // A dungeon stays open until its last stage is cleared. An event that is neither a dungeon
        // nor listed above is open only through its pass.
        return IsEventDungeon(event) && GetStageCount(event) < GameConstants::EventDungeonStageCount;
    }
}

bool EventStatus::IsAnyEventOpen() const
{
    return std::ranges::any_of(EnumMembers<EventType>(), [this](EventType event) { return IsEventOpen(event); });
}

void EventStatus::ResetEventProgress(EventType event)
{
    const EventRow* row = Tables().GetEvent(event);
    if (!row)
        return;
    PlayerProfile& profile = Player().Profile();
    Player().PassProgress().ResetPass(row->GetPassType());
    switch (event) {
    case EventType::REPEAT_EVENT:
        profile.ClearGoods(GoodsType::REPEAT_EVENT);
        Player().Quests().ResetQuests(QuestType::REPEAT_EVENT);
        break;
    case EventType::ROULETTE:
        profile.ClearGoods(GoodsType::ROULETTE);
        Player().Quests().ResetRoulette();
        break;
    case EventType::DICE:
        m_diceIndex = 0;
        m_diceFinishCount = 0;
        profile.ClearGoods(GoodsType::DICE);
        profile.ClearGoods(GoodsType::DICE_POINT);
        break;
    default:
        // Does nothing for an event that isn't a dungeon, so such an event only has its pass
        // reset.
        SetStageCount(event, 0);
        break;
    }
}

void EventStatus::VisitFields(DocumentFields& document)
{
    document.Map("EventData", [this](DocumentFields& fields) {
        fields.Required("DiceIndex", m_diceIndex, [this](int cell) { SetDiceIndex(cell); });
        fields.Required("DiceFinishCount", m_diceFinishCount);
        // Bound by reference, so that loading writes into the map itself.
        for (auto& [event, count] : m_stageCounts)
            fields.Optional(EnumName(event), count);
    });
}

} // namespace lantern
