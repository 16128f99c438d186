#include "features/dungeons/screens/UIPopupDailyResults.h"

#include "core/GameNumber.h"
#include "features/dungeons/screens/UIPopupDungeon.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/AutoButton.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupDailyDungeonResult);
LANTERN_SCREEN(UIPopupBossRaidResult);

void UIPopupDailyDungeonResult::Show(const BattleResult& result)
{
    ShowVictory(result.outcome.bWin);
    SetShown("Reward", result.outcome.bWin);
    SetText("Reward/Item/Text", "x" + GameUtil::FormatThousands(result.reward));
}

void UIPopupBossRaidResult::OnCreate()
{
    Find("btnAuto").AddComponent<AutoButton>();
}

void UIPopupBossRaidResult::Show(const BattleResult& result)
{
    ShowVictory(result.outcome.bWin);
    if (!result.outcome.bWin)
        AutoOptions::BossRaid.Set(false);
    SetShown("Reward", result.outcome.bWin);
    SetText("Reward/Item1/Text", "x" + GameUtil::FormatThousands(result.reward));
    SetText("Goods/Text", fmt::format("{}", Player().Profile().GetGoods(GoodsType::BOSS_RAID_TICKET)));
    Find<AutoButton>("btnAuto").Reset(AutoOptions::BossRaid);
}

bool UIPopupBossRaidResult::IsAuto() const
{
    return AutoOptions::BossRaid.IsOn();
}

void UIPopupBossRaidResult::ReturnToDungeon(BattleType /*type*/)
{
    auto* dungeons = Opened<UIPopupDungeon>();
    if (dungeons && IsAuto())
        dungeons->OnClickEnter();
}

} // namespace lantern
