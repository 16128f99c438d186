// The figure of a hero in a list; a tap opens its own screen.
#pragma once

#include "ui/shared/CardItem.h"

namespace lantern {

class OwnedFigure;

class UIPopupFigureItem : public CardItem
{
public:
    void Reset(OwnedFigure& figure);
};

} // namespace lantern
