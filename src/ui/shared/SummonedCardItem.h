// Base of the cards of heroes and pets in lists. Adds the level of their ifrit.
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
