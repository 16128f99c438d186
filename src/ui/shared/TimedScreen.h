// Base of screens that go on by themselves after some seconds, which they count on "TextOutTime".
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class TimedScreen : public UIPopupBase
{
public:
    void OnClickEsc() override;
    void OnUpdate() override; // calls OnClickEsc when the time is over

protected:
    void BeginCountdown(double seconds, std::string_view text = "TextOutTime");

private:
    double m_seconds = -1;
    int m_shownSeconds = 0;
    Text* m_text = nullptr;
};

} // namespace lantern
