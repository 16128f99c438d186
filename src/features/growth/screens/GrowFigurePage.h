// The player's figures. Five of a kind make the next better one.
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
