/*
 * Shows the outcome of a ladder battle and can lead straight into the next one. Show picks the
 * ladder from the battle type, and the auto check, the completion check and the return all read
 * it, so Show has to run first.
 */
#include "features/dungeons/screens/LadderStageResult.h"

#include "features/dungeons/screens/LadderStageView.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIGoodsItem.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupTowerResult);
LANTERN_SCREEN(UIPopupTowerCharResult);
LANTERN_SCREEN(UIPopupAdventureResult);

void LadderStageResult::OnCreate()
{
    Find("btnAuto").AddComponent<AutoButton>();
}

void LadderStageResult::Show(const BattleResult& result)
{
    m_ladder = &GetStageLadder(result.outcome.type);
    const bool bWin = result.outcome.bWin;
    ShowVictory(bWin);
    // Comes before the auto button is reset, so that the button shows it off and a lost stage
    // isn't entered again by itself.
    if (!bWin)
        m_ladder->autoOption.Set(false);
    SetShown("ResultAdvancement/Win", bWin);
    SetShown("ResultAdvancement/Lose", !bWin);
    for (size_t slot = 0; slot < result.rewards.size(); ++slot)
        Find(fmt::format("ResultAdvancement/Win/UIGoodsItem{}", slot + 1))
            .GetOrAddComponent<UIGoodsItem>()
            .Reset(result.rewards[slot]);
    Find<AutoButton>("btnAuto").Reset(m_ladder->autoOption);
    SetText("Goods/Text", fmt::format("{}", Player().Profile().GetGoods(GoodsType::GOLDEN_KEY)));
}

void LadderStageResult::ReturnToDungeon(BattleType /*type*/)
{
    // Entering goes through the same checks as a tap, so a missing key ends the run with a
    // message.
    LadderStageView* view = m_ladder->open(m_ladder->getNext());
    if (view && IsAuto())
        view->OnClickEnter();
}

} // namespace lantern
