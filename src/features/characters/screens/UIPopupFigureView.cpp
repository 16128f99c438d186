/*
 * Shows one figure with its card and bonuses and levels it up through UpgradeScreen. Reset stores
 * the figure, switches between the panels for owned and locked ones, and refreshes. The overrides
 * then read price, level and stats from m_figure, so a figure must be set before they are used.
 */
#include "features/characters/screens/UIPopupFigureView.h"

#include "core/TextId.h"
#include "features/characters/FigureCollection.h"
#include "features/characters/screens/UIPopupFigureItem.h"
#include "player/PlayerData.h"
#include "tables/CollectionRows.h"
#include "tables/StatNames.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/CostText.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupFigureView);

UIPopupFigureView::UIPopupFigureView()
    : UpgradeScreen({.goods = GoodsType::EXP_FIGURE,
                     .notEnough = TextId::NotEnough,
                     .button = "BottomInfo/btnLevelUp",
                     .flash = "Figure/Ef",
                     .help = PopupId::UIPopupFigureViewDesc,
                     .bRepeatsNotEnough = true})
{
}

void UIPopupFigureView::OnCreate()
{
    UpgradeScreen::OnCreate();
    m_card = &Find("Figure/UIPopupFigureItem").AddComponent<UIPopupFigureItem>();
    Bind("Figure/btnLeft", &UIPopupFigureView::ShowNeighbour, -1);
    Bind("Figure/btnRight", &UIPopupFigureView::ShowNeighbour, 1);
}

void UIPopupFigureView::Reset()
{
    // Needs a figure with order 0, as the result is used without a check.
    Reset(*Player().Figures().GetFigureByOrder(0));
}

void UIPopupFigureView::Reset(OwnedFigure& figure)
{
    m_figure = &figure;
    SetText("Title/Text", fmt::format("{} {}", GetText(TextId::Figure), GetText(figure.GetRow().GetCharId())));
    // A locked figure gets the NoHave panel in place of the one with the level-up button.
    SetShown("BottomInfo", !figure.IsLocked());
    SetShown("NoHave", figure.IsLocked());
    Refresh();
}

void UIPopupFigureView::ShowNeighbour(int offset)
{
    // There is no wrap-around: where no figure has the neighbouring order, the tap does nothing.
    if (OwnedFigure* neighbour = Player().Figures().GetFigureByOrder(m_figure->GetRow().GetOrder() + offset))
        Reset(*neighbour);
}

std::optional<double> UIPopupFigureView::GetPrice() const
{
    // No price tells the callers that the highest level is reached; ShowLevels relies on this too.
    return m_figure->GetLevel() < OwnedFigure::GetMaxLevel() ? std::optional(m_figure->GetLevelUpCost()) : std::nullopt;
}

UpgradeResult UIPopupFigureView::LevelUp()
{
    return m_figure->LevelUp();
}

void UIPopupFigureView::ShowPrice(SceneObject& button, double held, std::optional<double> price)
{
    ShowCost(button, {.held = held, .needed = price});
}

void UIPopupFigureView::ShowLevels()
{
    m_card->Reset(*m_figure);
    // One text serves all four stats, since a figure raises them by the same percentage. The next
    // level's value is added only while there is a price, that is, below the highest level.
    const std::string value =
        FormatStep(m_figure->GetStatPercent(), GetPrice() ? std::optional(m_figure->GetStatPercent(1)) : std::nullopt);
    for (const StatType stat : {StatType::ATTACK, StatType::DEFENSE, StatType::HP, StatType::HP_RECOVER}) {
        // The rows are numbered from 1, one above the value of the stat.
        const std::string row = fmt::format("Info/Item ({})", ToInt(stat) + 1);
        SetText(row + "/TextDesc", GameUtil::GetFigureStatName(stat));
        SetText(row + "/TextValue", value);
    }
}

void UIPopupFigureView::OnClickEsc()
{
    // The collection is sorted on leaving, before the base class handles the key, and not after
    // each level.
    Player().Figures().SortByRarity();
    UpgradeScreen::OnClickEsc();
}

} // namespace lantern
