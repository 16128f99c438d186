/*
 * Fills the result panels of the two guild battles: the outcome, the reward items and the way back
 * to the right popup. Both screens build their rewards through the shared ShowReward, which pairs
 * guild coins with a second currency that the caller chooses. The boss screen shows a reward only
 * for a win, while the war screen shows one after a defeat as well.
 */
#include "features/guild/screens/GuildResults.h"

#include "core/GameNumber.h"
#include "core/GoodsTypes.h"
#include "core/TextId.h"
#include "features/guild/GuildMembership.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGuildDungeonBossResult);
LANTERN_SCREEN(UIPopupGuildDungeonWarResult);

void GuildResultScreen::ShowReward(GoodsType second, std::int64_t amount) const
{
    Find("Reward/Item1").GetOrAddComponent<UIGoodsItem>().Reset({GoodsType::GUILD_COIN, amount});
    Find("Reward/Item2").GetOrAddComponent<UIGoodsItem>().Reset({second, amount});
}

void UIPopupGuildDungeonBossResult::Show(const BattleResult& result)
{
    ShowVictory(result.outcome.bWin);
    for (const char* ribbon : {"TitleWin", "TitleLose"}) // the title says how far the player has come
        SetShown(ribbon, false);
    // The dungeon index counts from zero, so index 4 reads as stage 5.
    SetText("Title/TextResult", GameUtil::Format(GetText(TextId::StageNumber), Player().Guild().GetDungeonIndex() + 1));
    SetShown("Reward", result.outcome.bWin);
    if (result.outcome.bWin)
        ShowReward(GoodsType::GUILD_EMBLEM, result.reward);
}

void UIPopupGuildDungeonBossResult::ReturnToDungeon(BattleType /*type*/)
{
    UIManager::Instance().OpenScreen(PopupId::UIPopupGuildDungeonBoss);
}

void UIPopupGuildDungeonWarResult::Show(const BattleResult& result)
{
    ShowVictory(result.outcome.bWin);
    ShowReward(GoodsType::GUILD_SEAL, result.reward); // half of it for a defeat
}

void UIPopupGuildDungeonWarResult::ReturnToDungeon(BattleType /*type*/)
{
    UIManager::Instance().OpenScreen(PopupId::UIPopupGuildDungeonWar);
}

} // namespace lantern
