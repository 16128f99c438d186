#include "features/summon/screens/UIPopupSummonRewardInfo.h"

#include "core/constants/Chance.h"
#include "engine/ui/ScrollView.h"
#include "features/summon/screens/SummonUtil.h"
#include "features/summon/screens/UIPopupSummonItem.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupSummonRewardInfo);

void UIPopupSummonRewardInfo::Reset(SummonType type) const
{
    Find<ScrollView>("Scroll View").ScrollTo(0, 0.05f);
    for (int level = 2; level <= GameConstants::SummonLevelMax; ++level) {
        const std::string path = fmt::format("Scroll View/Viewport/Content/RewardItem ({})", level - 1);
        const SummonRateRow& row = Tables().GetSummonRate(level);
        const int id = type == SummonType::PET ? row.GetRewardPet() : row.GetRewardChar();
        SetText(path + "/TextLevel", fmt::format("Level {}", level));
        Find(path + "/UIPopupSummonItem")
            .GetOrAddComponent<UIPopupSummonItem>()
            .Reset(GetSummonGoods(type), id, 1, false);
    }
}

} // namespace lantern
