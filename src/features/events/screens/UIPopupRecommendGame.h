// Links to the team's other games. Opening one for the first time gives a reward.
#pragma once

#include "engine/async/Task.h"
#include "features/events/RecommendGameList.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupRecommendGameItem : public View
{
public:
    void Reset(RecommendGameEntry& game);

private:
    Task<> OpenAsync(RecommendGameEntry& game);
};

class UIPopupRecommendGame : public UIPopupBase
{
public:
    void Reset() { Show(ListScroll::ToStart); }
    void Refresh() override { Show(ListScroll::Keep); }

    void OnCreate() override;

private:
    void Show(ListScroll scroll);

    RowList<UIPopupRecommendGameItem> m_games;
};

} // namespace lantern
