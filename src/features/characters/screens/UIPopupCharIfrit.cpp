/*
 * Gives IfritScreen the hero found by UIPopupCharView and fills in the bonus rows. The rows share
 * one string, since the bonus is the same for the six stats.
 */
#include "features/characters/screens/UIPopupCharIfrit.h"

#include "features/characters/OwnedCharacter.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "ui/ScreenClasses.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupCharIfrit);

void UIPopupCharIfrit::Reset()
{
    m_hero = &UIPopupCharView::FindHero();
    Show(*m_hero, m_hero->GetModelName());
}

void UIPopupCharIfrit::ShowBonuses(bool bHighest)
{
    constexpr int Stats = 6; // the layout names them
    const CharIfrit& ifrit = m_hero->GetIfrit();
    // Compares the bonus now with the one a level higher; at the highest level there is no next
    // value to show.
    const std::string bonus =
        FormatStep(ifrit.GetLevelBonusSum(0), bHighest ? std::nullopt : std::optional(ifrit.GetLevelBonusSum(1)));
    for (int row = 1; row <= Stats; ++row)
        SetText(fmt::format("Info/UIPopupCharIfritItem ({})/TextValue", row), bonus);
}

} // namespace lantern
