/*
 * Fills a card with the item a stage gives and returns the amount separately, as the card isn't
 * told the stage's count.
 */
#include "features/dungeons/screens/DungeonReward.h"

#include "core/DungeonTable.h"
#include "core/GoodsInfo.h"
#include "features/summon/screens/UIPopupSummonItem.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

namespace lantern {

std::int64_t ShowDungeonReward(UIPopupSummonItem& card, const DungeonInfo& dungeon, int stage)
{
    // Relic stages name their own relic in a table; elsewhere the dungeon fixes the item and the
    // stage sets just the count.
    if (dungeon.rewardRule == DungeonRewardRule::Relic) {
        const RelicDungeonRow& row = Tables().GetRelicDungeon(stage);
        card.Reset(GoodsType::RELIC, row.GetRelicId(), 1, false);
        return row.GetRelicCount();
    }
    constexpr int Frame = 2;
    card.Reset(Frame, GameUtil::GetGoodsIconName(dungeon.reward), GetText(dungeon.record));
    return Tables().GetDungeon(dungeon.type, stage).GetRewardCount();
}

} // namespace lantern
