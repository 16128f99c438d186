// Links to the team's other games. Opening one for the first time gives a reward.
#pragma once

#include "engine/async/Task.h"
#include "features/events/RecommendGameList.h"
#include "ui/shared/ListScreen.h"

namespace lantern {

class UIPopupRecommendGameItem : public View
{
public:
    void Reset(RecommendGameEntry& game);

private:
    Task<> OpenAsync(RecommendGameEntry& game);
};

class UIPopupRecommendGame : public ListScreen
{
public:
    void OnCreate() override;

private:
    void Show(ListScroll scroll) override;

    RowList<UIPopupRecommendGameItem> m_games;
};

} // namespace lantern
