// The card of a hero or pet, which may have an ifrit.
#pragma once

#include "ui/shared/CardItem.h"

namespace lantern {

class SummonedCard;

class SummonedCardItem : public CardItem
{
protected:
    void ShowCard(const SummonedCard& card, std::string icon);
};

} // namespace lantern
