// Base of the cards of heroes, pets and figures in lists: icon, rarity frame, level, stars, and a gauge of the copies
// for the next star.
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
