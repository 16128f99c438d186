// The repeating event: missions that give event tokens (pinwheels), a shop that takes them, and a pass for spending
// them.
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
