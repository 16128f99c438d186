// Covers the whole screen and fades out, from black or from a white flash.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIScreenFade : public View
{
public:
    void ShowScreenFadeDark(float seconds) { Fade({0, 0, 0, 1}, seconds); }
    void ShowScreenFade(float seconds) { Fade({1, 1, 1, 0.95f}, seconds); }

private:
    void Fade(const Colour& colour, float seconds);
};

} // namespace lantern
