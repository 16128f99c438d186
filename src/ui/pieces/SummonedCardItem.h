// The card of a hero or pet in a list: picture and frame, level, stars, and the cards for its next ascension.
#pragma once

#include "ui/pieces/StarRow.h"

namespace lantern {

class SummonedCard;

class SummonedCardItem : public View
{
public:
    void ShowBar(bool bShown) const { SetShown("Bar", bShown); }
    void ShowTranscendEf() const { m_stars.PopNewest(); } // it has just ascended

    void OnCreate() override;

protected:
    void ShowCard(const SummonedCard& card, const std::string& icon);

private:
    StarRow m_stars;
};

} // namespace lantern
