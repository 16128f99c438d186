// Icon of a buff or debuff. It gets dark from above as its time runs out.
#pragma once

#include "ui/View.h"

namespace lantern {

struct BuffInstance;

class IconBuff : public View
{
public:
    void Show(const BuffInstance& buff); // each frame

    void OnCreate() override;

private:
    const void* m_row = nullptr; // of the skill whose buff is shown
    Image* m_imgIcon = nullptr;
    Image* m_imgDimmed = nullptr;
};

} // namespace lantern
