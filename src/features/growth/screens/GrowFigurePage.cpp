#include "features/growth/screens/GrowFigurePage.h"

#include "core/GameNumber.h"
#include "core/GoodsTypes.h"
#include "core/TextId.h"
#include "features/characters/FigureCollection.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "tables/GameText.h"
#include "ui/shared/LitButton.h"

namespace lantern {

void GrowFigurePage::OnCreate()
{
    m_cards.Create(*this, "Scroll View/Viewport/Content/UIPopupFigureItem", {.columns = 5, .pitch = 250, .margin = 20});
    Bind("BottomInfo/btnCompose", &GrowFigurePage::OnClickCompose);
}

void GrowFigurePage::Refresh(ListScroll scroll)
{
    FigureCollection& figures = Player().Figures();
    if (scroll == ListScroll::ToStart)
        figures.SortByRarity();
    m_cards.Fill(
        figures.GetFigures(), [](UIPopupFigureItem& card, OwnedFigure* figure) { card.Reset(*figure); }, scroll);
    SetText("TextAtk", fmt::format("<color=cyan>{}</color> {}%", GetText(TextId::FigureBonus),
                                   GameUtil::FormatDecimals(figures.SumStatValue(), 2)));
    SetReady(Find("BottomInfo/btnCompose"), figures.HasEnoughCardsNoti());
}

Task<> GrowFigurePage::OnClickCompose()
{
    if (!Player().Figures().HasEnoughCardsNoti())
        co_return;
    const SummonResultList made = Player().Figures().ComposeAll();
    Player().Story().AddProgress(StoryProgressType::FIGURE_COMPOSE, 1);
    co_await Player().Host().SaveAsync();
    RefreshScreen();
    RewardList rewards;
    for (const SummonResultEntry& entry : made)
        rewards.emplace_back(GoodsType::FIGURE, entry.GetId(), entry.GetCount(), entry.GetCount());
    Player().Host().ShowPopupBuyComplete(std::move(rewards));
}

} // namespace lantern
