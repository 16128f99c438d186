// Base of screens that close automatically after a countdown, which the child "TextOutTime" shows.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class TimedScreen : public UIPopupBase
{
public:
    void OnClickEsc() override;
    void OnUpdate() override; // calls OnClickEsc at the end of the countdown

protected:
    void BeginCountdown(double seconds, std::string_view text = "TextOutTime");

private:
    double m_seconds = -1;
    int m_shownSeconds = 0;
    Text* m_text = nullptr;
};

} // namespace lantern
