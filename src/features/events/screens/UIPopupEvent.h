// List of the events that run today. Each has a banner that opens its screen.
#pragma once

#include "ui/shared/ListScreen.h"

namespace lantern {

class UIPopupEvent : public ListScreen
{
public:
    void OnCreate() override;

private:
    void Show(ListScroll scroll) override;

    RowList<View> m_events;
};

} // namespace lantern
