// What the machine tells about itself and does for the game, with stand-ins for what a desktop lacks.
#pragma once

#include <functional>
#include <string>

namespace lantern {

inline constexpr const char* ApplicationVersion = "1.0.0";

std::string GetClipboard();
void SetClipboard(const std::string& text);

// Opens a page in the player's browser. Only addresses that begin with http:// or https:// are opened; the answer is
// false for all others.
bool OpenLink(const std::string& address);
// Who opens links from now on, in place of the system: games without a display have no browser.
void SetLinkOpener(std::function<void(const std::string&)> opener);

// Whether the system can tell the player something while the game is closed. No desktop does.
inline constexpr bool CanNotify = false;

// A box of the system's own, for what ends the game before it can show one itself. Returns once it is put away.
void ShowSystemMessage(const std::string& text);

float GetBatteryLevel(); // 0 to 1; negative when there is none

// The player's language as "ko", "en", ...; Chinese also as "zh-Hans" (simplified) and "zh-Hant" (traditional).
std::string GetSystemLanguage();
std::string GetSystemCountry(); // as "DE"; empty when the machine doesn't say

std::string GetDeviceModel();
std::string GetSystemDescription();

// The documents stand on this machine, so a game without a network goes on as usual: there is always a connection,
// unless somebody wants to see how it is without one.
bool IsInternetReachable();
void SetInternetReachable(bool isReachable);

} // namespace lantern
