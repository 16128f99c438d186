// Where the steps of guide, story and missions are done: a tap on an unfinished one leads there, by the buttons that a
// player would press, and points at the last of them.
#pragma once

#include "core/ScreenTypes.h"

#include <string>
#include <string_view>

namespace lantern {

class GuideProgress;
class PlayerData;

struct GuideTarget
{
    LobbyMenuKind menu = LobbyMenuKind::NONE; // main screen that opens first
    PopupId screen = PopupId::None;           // one that opens after it
    std::string_view press = {};              // a tab there
    std::string_view pressNext = {};          // and one below it
    std::string finger = {};                  // points at this, there or, without any screen, in the lobby
};

// For the step that the player is at; empty where there is nothing to be shown.
GuideTarget FindGuideTarget(const PlayerData& player);

} // namespace lantern
