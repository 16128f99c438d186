// A player's picture: one of the heroes in one of its costumes, framed by its rarity. The ten best of the global arena
// wear a decoration.
#pragma once

#include "ui/View.h"

#include <string_view>

namespace lantern {

class UIPopupProfileItem : public View
{
public:
    void Reset(int profileId, int costumeId, std::string_view nickname);
    void SetDeco(int rank); // 0: without
};

} // namespace lantern
