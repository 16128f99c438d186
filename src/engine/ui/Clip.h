// Cuts off what reaches beyond the rectangle of its object: the window of a list, the frame of a portrait.
#pragma once

#include "engine/scene/Component.h"

namespace lantern {

class Clip : public Component
{
public:
    void OnDraw(Painter& painter) override;
    void OnDrawAfter(Painter& painter) override;
};

} // namespace lantern
