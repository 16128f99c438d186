// The card of a hero, pet, relic or figure: what summons and dungeons bring.
#pragma once

#include "core/GoodsTypes.h"
#include "ui/View.h"

#include <cstdint>
#include <string>

namespace lantern {

class UIPopupSummonItem : public View
{
public:
    // Animated: it has just been drawn.
    void Reset(GoodsType kind, int id, std::int64_t count, bool bAnimate);
    // Something that has no card of its own: a picture with words below it.
    void Reset(int rarity, std::string_view icon, std::string text);
    int GetRarity() const { return m_rarity; }
    void MarkNew(); // the player has never had one

    // Drawn a moment ago, it waits in a closed lantern. That lights up in the colour of its rarity before it opens.
    void Close() const;
    void LightUp() const;
    void Open() const;

private:
    void ShowCard(bool bShown) const;

    int m_rarity = 0;
    bool m_bNew = false;
};

// The sound that goes with the best card of a draw.
void PlaySummonSound(int bestRarity);

} // namespace lantern
