// Tutorial navigation: the buttons that lead from the lobby to where the player's current task is done, and the one to
// point at.
#pragma once

#include "core/ScreenTypes.h"

#include <string>
#include <string_view>

namespace lantern {

class GuideProgress;
class PlayerData;

struct GuideTarget
{
    LobbyMenuKind menu = LobbyMenuKind::NONE; // main screen to open first
    PopupId screen = PopupId::None;           // screen to open after it
    std::string_view press = {};              // tab to press there
    std::string_view pressNext = {};          // tab to press then
    std::string finger = {};                  // object to point at: on the last screen, or in the lobby
};

// For the current task of the guide, the story or the missions. Empty when there is nothing to open or to point at.
GuideTarget FindGuideTarget(const PlayerData& player);

} // namespace lantern
