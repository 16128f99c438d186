// Card of a figure in a list. A tap opens its screen.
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
