#include "features/summon/screens/UIPopupCloverSummonRateInfo.h"

#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "tables/TableManager.h"
#include "ui/pieces/UIGoodsItem.h"
#include "ui/ScreenClasses.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCloverSummonRateInfo);

namespace {

constexpr int StageGold = 96002; // depends on how far the player is

std::string GetAmount(const CloverRow& row)
{
    if (row.GetId() == StageGold)
        return GetText(TextId::VariesByStage);
    const RewardEntry& reward = row.GetRewards().front();
    const std::string most = GameUtil::FormatThousands(reward.GetMaxCount());
    return reward.GetMinCount() == reward.GetMaxCount()
               ? most
               : fmt::format("{}-{}", GameUtil::FormatThousands(reward.GetMinCount()), most);
}

} // namespace

void UIPopupCloverSummonRateInfo::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/UIPopupCloverSummonRateInfoItem", {.pitch = 150, .margin = 10});
}

void UIPopupCloverSummonRateInfo::Reset()
{
    m_rows.Fill(Tables().GetCloverRows(), [](const View& item, const CloverRow& row) {
        const GoodsType goods = row.GetRewards().front().GetGoodsType();
        item.Find<Image>("Item/Bg").SetSprite(GetRarityFrame(row.GetRarity()));
        item.Find<Image>("Item/Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(goods)));
        item.SetText("TextName", GetText(row.GetId()));
        item.SetText("TextValue", GetAmount(row));
        item.SetText("TextRate", fmt::format("{:.7g}%", row.GetRate()));
    });
}

} // namespace lantern
