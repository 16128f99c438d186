// Functions of the operating system: clipboard, browser, battery, language.
#pragma once

#include <functional>
#include <string>

namespace lantern {

std::string GetClipboard();
void SetClipboard(const std::string& text);

// Opens a page in the player's browser. Only addresses that begin with http:// or https:// are opened; the answer is
// false for all others.
bool OpenLink(const std::string& address);
// Replaces the system's browser, which games without a display lack.
void SetLinkOpener(std::function<void(const std::string&)> opener);

// Whether the system can show notifications while the game is closed. No desktop does.
inline constexpr bool CanNotify = false;

// A message box of the system, for errors before the game can show its own. Returns once it is closed.
void ShowSystemMessage(const std::string& text);

float GetBatteryLevel(); // 0 to 1; negative when there is none

// The player's language as "ko", "en", ...; Chinese also as "zh-Hans" (simplified) and "zh-Hant" (traditional).
std::string GetSystemLanguage();
std::string GetSystemCountry(); // as "DE"; empty when the machine doesn't say

// Whether the installed SDL 2 runs on SDL 3 (sdl2-compat), which behaves differently.
bool UsesSdl3();

std::string GetDeviceModel();
std::string GetSystemDescription();

// Always true, since a local world needs no network, unless SetInternetReachable simulates an outage.
bool IsInternetReachable();
void SetInternetReachable(bool isReachable);

} // namespace lantern
