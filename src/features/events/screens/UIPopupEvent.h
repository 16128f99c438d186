// List of the events that run today. Each has a banner that opens its screen.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupEvent : public UIPopupBase
{
public:
    void Reset() { ShowEvents(ListScroll::ToStart); }
    void Refresh() override { ShowEvents(ListScroll::Keep); }

    void OnCreate() override;

private:
    void ShowEvents(ListScroll scroll);

    RowList<View> m_events;
};

} // namespace lantern
