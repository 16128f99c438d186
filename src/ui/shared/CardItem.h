// The card of a hero, pet or figure in a list: picture and frame, level, stars, and the copies on their way to the next
// star.
#pragma once

#include "ui/shared/CostText.h"
#include "ui/shared/StarRow.h"

#include <cstdint>
#include <string>

namespace lantern {

class CardItem : public View
{
public:
    void ShowBar(bool bShown) const { SetShown("Bar", bShown); }
    void ShowTranscendEf() const { m_stars.PopNewest(); } // it has just got a star

    void OnCreate() override;

protected:
    struct Look
    {
        std::string icon;
        int nameText;
        int rarity;
        std::int64_t level;
        int stars;
        Cost copies;
        bool bLocked;
    };
    void Show(const Look& look);

private:
    StarRow m_stars;
};

} // namespace lantern
