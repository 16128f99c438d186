// Card of a hero, pet, relic or figure among the results of summons and dungeons.
#pragma once

#include "core/GoodsTypes.h"
#include "ui/View.h"

#include <cstdint>
#include <string>

namespace lantern {

class UIPopupSummonItem : public View
{
public:
    // `bAnimate` plays the reveal animation.
    void Reset(GoodsType kind, int id, std::int64_t count, bool bAnimate);
    // For other items: an icon with a text below it.
    void Reset(int rarity, std::string_view icon, std::string text);
    int GetRarity() const { return m_rarity; }
    void MarkNew(); // the player's first copy

    // Reveal in three steps: a closed lantern hides the card, lights up in the colour of its rarity, and opens.
    void Close() const;
    void LightUp() const;
    void Open() const;

private:
    void ShowCard(bool bShown) const;

    int m_rarity = 0;
    bool m_bNew = false;
};

// Plays the sound for a draw whose best card has this rarity.
void PlaySummonSound(int bestRarity);

} // namespace lantern
