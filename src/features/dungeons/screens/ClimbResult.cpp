/*
 * Shows how a climb stage ended and leads on to the next one. Show has to run first, because it
 * sets the climb that the auto, end and return functions read.
 */
#include "features/dungeons/screens/ClimbResult.h"

#include "features/dungeons/screens/ClimbView.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIGoodsItem.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupTowerResult);
LANTERN_SCREEN(UIPopupTowerCharResult);
LANTERN_SCREEN(UIPopupAdventureResult);

void ClimbResult::OnCreate()
{
    Find("btnAuto").AddComponent<AutoButton>();
}

void ClimbResult::Show(const BattleResult& result)
{
    m_climb = &GetClimb(result.outcome.type);
    const bool bWin = result.outcome.bWin;
    ShowVictory(bWin);
    // A defeat ends the automatic run. This comes before the button is reset below, so that the
    // button gets the new state.
    if (!bWin)
        m_climb->option.Set(false);
    SetShown("ResultAdvancement/Win", bWin);
    SetShown("ResultAdvancement/Lose", !bWin);
    // The layout needs an item for each reward; their names count from 1.
    for (size_t place = 0; place < result.rewards.size(); ++place)
        Find(fmt::format("ResultAdvancement/Win/UIGoodsItem{}", place + 1))
            .GetOrAddComponent<UIGoodsItem>()
            .Reset(result.rewards[place]);
    Find<AutoButton>("btnAuto").Reset(m_climb->option);
    SetText("Goods/Text", fmt::format("{}", Player().Profile().GetGoods(GoodsType::GOLDEN_KEY)));
}

// The climb kept by Show already tells the kind, so the argument is not needed. With auto on, the
// opened view is entered at once, as if its button had been clicked.
void ClimbResult::ReturnToDungeon(BattleType /*type*/)
{
    ClimbView* view = m_climb->open(m_climb->getNext());
    if (view && IsAuto())
        view->OnClickEnter();
}

} // namespace lantern
