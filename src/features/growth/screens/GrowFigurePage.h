// Figures page: lists all figures. One button combines all spare copies: five of a figure make one of the next.
#pragma once

#include "engine/async/Task.h"
#include "features/characters/screens/UIPopupFigureItem.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class GrowFigurePage : public ScreenPage
{
public:
    void Refresh(ListScroll scroll) override;

    void OnCreate() override;

private:
    Task<> OnClickCompose();

    RowList<UIPopupFigureItem> m_cards;
};

} // namespace lantern
