// A player's avatar: a hero in one of its costumes, framed by its rarity. The ten best of the global arena get a
// decoration.
#pragma once

#include "ui/View.h"

#include <string_view>

namespace lantern {

class UIPopupProfileItem : public View
{
public:
    // `nickname` finds the player's rank, for the decoration.
    void Reset(int profileId, int costumeId, std::string_view nickname);
    void SetDeco(int rank); // 0 for none
};

} // namespace lantern
