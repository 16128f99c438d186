/*
 * Fills the shared card with a figure's table data and the player's level and copies, and makes a
 * tap open the figure's screen.
 */
#include "features/characters/screens/UIPopupFigureItem.h"

#include "core/constants/Growth.h"
#include "features/characters/FigureCollection.h"
#include "features/characters/screens/UIPopupFigureView.h"
#include "tables/TableManager.h"
#include "ui/UIManager.h"

namespace lantern {

void UIPopupFigureItem::Reset(OwnedFigure& figure)
{
    const FigureRow& row = figure.GetRow();
    Show({.icon = row.GetIconName(),
          .nameText = row.GetCharId(),
          .rarity = figure.GetRarity(),
          .level = figure.GetLevel(),
          .stars = row.GetGrade(),
          .copies = {.held = static_cast<double>(figure.GetQuantity()),
                     .needed = GameConstants::FigureCardStep,
                     .bPlain = true},
          .bLocked = figure.IsLocked()});
    // The handler keeps a reference to the figure and not a copy, so the figure must stay at its
    // address for as long as the card can be tapped.
    SetOnClick([&figure] { Open<UIPopupFigureView>(figure); });
}

} // namespace lantern
