// An event that stays for years: missions pay its pinwheels, a shop and a pass take them.
#pragma once

#include "features/events/screens/EventScreen.h"

namespace lantern {

class UIPopupRepeatEvent : public EventScreen
{
public:
    UIPopupRepeatEvent();

protected:
    EventType GetEvent() const override { return EventType::REPEAT_EVENT; }
};

} // namespace lantern
