#include "features/dungeons/screens/DungeonReward.h"

#include "core/GoodsInfo.h"
#include "core/TextId.h"
#include "features/summon/screens/UIPopupSummonItem.h"
#include "tables/TableManager.h"

namespace lantern {

std::int64_t ShowDungeonReward(UIPopupSummonItem& card, BattleType type, int stage)
{
    if (type == BattleType::RELIC_DUNGEON) {
        const RelicDungeonRow& row = Tables().GetRelicDungeon(stage);
        card.Reset(GoodsType::RELIC, row.GetRelicId(), 1, false);
        return row.GetRelicCount();
    }
    constexpr int Frame = 2;
    const bool bTotem = type == BattleType::TOTEM_DUNGEON;
    card.Reset(Frame, GameUtil::GetGoodsIconName(bTotem ? GoodsType::TOTEM : GoodsType::IFRIT),
               GetText(bTotem ? TextId::Totem : TextId::IfritStone));
    return Tables().GetDungeon(type, stage).GetRewardCount();
}

} // namespace lantern
