/*
 * Lists the advancement trials and the rank they have brought so far. The player's step is the
 * count of trials done and at the same time the index of the open one; the rank, the rows and the
 * scroll position all follow from it. Refresh refills the rows each time, but scrolls only if the
 * page opens or the step has changed.
 */
#include "features/dungeons/screens/TrialsPage.h"

#include "battle/BattleModeManager.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "player/PlayerData.h"
#include "tables/TableManager.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

namespace {

void EnterTrial()
{
    // Refused before EnterBattleAsync gets to close the screens.
    if (BattleModeManager::Get().IsInDungeon())
        return ShowMessage(TextId::BattleInProgress);
    EnterBattleAsync(BattleType::ADVANCEMENT).Forget();
}

// With step 3, rows 0 to 2 are checked, row 3 is open, and the rows from 4 on are dimmed.
void ShowTrial(const View& item, const AdvancementRow& row, int index)
{
    const int step = Player().Advancement().GetStep();
    item.Find<Image>("Desc/Icon").SetSprite(GetSprite(row.GetIconName()));
    item.SetText("Desc/Name", GetText(row.GetId()));
    item.SetText("Desc/Stage", GameUtil::Format(GetText(TextId::EnemyStage), row.GetStage()));
    item.SetText("Desc/Atk", GameUtil::Format(GetText(TextId::HeroStatsBonus), row.GetStatUp()));
    // Shows the first reward alone and needs the list to hold at least one.
    const RewardEntry& reward = row.GetRewards().front();
    const GoodsLook look = FindGoodsLook(reward.GetGoodsType(), reward.GetGoodsId());
    item.Find<Image>("Reward/Bg").SetSprite(GetRarityFrame(look.rarity));
    item.Find<Image>("Reward/Icon").SetSprite(GetSprite(look.icon));
    item.SetText("Reward/Text", "x" + GameUtil::FormatThousands(reward.GetMaxCount()));
    item.SetShown("Reward/Check", index < step);
    item.SetShown("Reward/Dimmed", index < step);
    item.SetShown("textComplete", index < step);
    item.SetShown("btnOK", index >= step);
    item.SetShown("Dimmed", index > step);
    // Later rows have the button too, but a tap does nothing there. The flag is fixed when the row
    // is filled, so a new step takes effect with the next refill.
    item.Find<Button>("btnOK").SetOnClick([bCurrent = index == step] {
        if (bCurrent)
            EnterTrial();
    });
}

} // namespace

void TrialsPage::OnCreate()
{
    m_trials.Create(*this, "Scroll View/Viewport/Content/UIPopupDungeonAdvancementItem", {.pitch = 195, .margin = 10});
    Find<Button>("Info/Desc/BtnDesc").SetOnClick([this] { SetShown("Info/Desc/BtnDescTooltip", true); });
    Find<Button>("Info/Desc/BtnDescTooltip").SetOnClick([this] { SetShown("Info/Desc/BtnDescTooltip", false); });
}

// Scrolls to the next trial, also when the screen returns after a victory.
void TrialsPage::Refresh(ListScroll scroll)
{
    const int step = Player().Advancement().GetStep();
    ShowRank();
    const auto& rows = Tables().GetAdvancementRows();
    // Filling leaves the list where it is; whether to move it is decided below.
    m_trials.FillCount(
        rows.size(), [&rows](const View& item, size_t index) { ShowTrial(item, rows[index], static_cast<int>(index)); },
        ListScroll::Keep);
    // Called on each refresh, because it also stores the step to compare with next time.
    if (!ScrollsTo(step, scroll))
        return;
    // A refresh that doesn't scroll leaves an open tooltip alone.
    SetShown("Info/Desc/BtnDescTooltip", false);
    // Keeps two finished trials above the open one: step 5 scrolls to row 3, while steps 0 to 2 go
    // to the top.
    m_trials.ScrollTo(static_cast<size_t>(std::max(step - 2, 0)), 0.01f);
}

void TrialsPage::ShowRank() const
{
    const AdvancementProgress& trials = Player().Advancement();
    // At step 0 no trial has been passed, so GetPreviousRow is asked only behind this flag.
    const bool bRank = trials.GetStep() > 0;
    SetShown("Info/Icon", bRank);
    SetText("Info/Text", bRank ? GetText(trials.GetPreviousRow().GetId()) : "-");
    SetText("Info/Atk",
            bRank ? GameUtil::Format(GetText(TextId::HeroStatsBonus), trials.GetPreviousRow().GetStatUp()) : "-");
    if (bRank)
        Find<Image>("Info/Icon").SetSprite(GetSprite(trials.GetPreviousRow().GetIconName()));
}

} // namespace lantern
