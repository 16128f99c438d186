/*
 * Answers questions about the machine through SDL, uname and a system file, with a fallback where
 * the system says nothing. Text that SDL allocates is copied and then freed here. Links pass a
 * check of their form before they reach a replaceable opener, and reachability is a mere flag that
 * no network call changes.
 */
#include "engine/device/Device.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"

#include <algorithm>
#include <cctype>
#include <fmt/format.h>
#include <SDL.h>
#include <string_view>
#include <sys/utsname.h>

namespace lantern {

namespace {

// Returns a reference to the one opener, so that SetLinkOpener can assign to it. The default logs
// a failure with the address only up to its "?", which keeps the query out of the log.
std::function<void(const std::string&)>& LinkOpener()
{
    static std::function<void(const std::string&)> opener = [](const std::string& address) {
        if (SDL_OpenURL(address.c_str()) != 0) // starts the browser directly, without a shell
            LogProblem(fmt::format("{} could not be opened: {}", address.substr(0, address.find('?')), SDL_GetError()));
    };
    return opener;
}

bool IsWebAddress(const std::string& address)
{
    std::string start = address.substr(0, 8);
    std::ranges::transform(start, start.begin(), [](unsigned char letter) { return std::tolower(letter); });
    const size_t host = start == "https://" ? 8 : start.starts_with("http://") ? 7 : 0;
    return host > 0 && address.size() > host &&
           std::ranges::all_of(address, [](unsigned char letter) { return letter > ' ' && letter != 0x7f; });
}

std::string ReadLine(const char* file)
{
    const std::string text = ReadFile(file).value_or("");
    return text.substr(0, text.find('\n'));
}

} // namespace

std::string GetClipboard()
{
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void SetClipboard(const std::string& text)
{
    SDL_SetClipboardText(text.c_str());
}

bool OpenLink(const std::string& address)
{
    if (!IsWebAddress(address)) {
        LogProblem("Blocked a link that isn't a web address.");
        return false;
    }
    LinkOpener()(address);
    // True means that the address was accepted; if the browser doesn't start, the default opener
    // just logs it.
    return true;
}

void SetLinkOpener(std::function<void(const std::string&)> opener)
{
    LinkOpener() = std::move(opener);
}

void ShowSystemMessage(const std::string& text)
{
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Lanternroad", text.c_str(), nullptr);
}

float GetBatteryLevel()
{
    // Stays negative when SDL knows no charge; otherwise 40 becomes 0.4.
    int percent = -1;
    SDL_GetPowerInfo(nullptr, &percent);
    return percent < 0 ? -1.0f : static_cast<float>(percent) / 100;
}

std::string GetSystemLanguage()
{
    SDL_Locale* locales = SDL_GetPreferredLocales();
    const std::string language = locales && locales->language ? locales->language : "en";
    const std::string_view country = locales && locales->country ? locales->country : "";
    std::string script;
    // Other languages, and Chinese with no country or another one, keep the plain code: "zh" with
    // "HK" gives "zh-Hant", "zh" alone stays "zh".
    if (language == "zh" && (country == "TW" || country == "HK" || country == "MO"))
        script = "-Hant";
    else if (language == "zh" && (country == "CN" || country == "SG"))
        script = "-Hans";
    // `country` points into this list, so it is freed only after the comparisons.
    SDL_free(locales);
    return language + script;
}

std::string GetSystemCountry()
{
    SDL_Locale* locales = SDL_GetPreferredLocales();
    const std::string country = locales && locales->country ? locales->country : "";
    SDL_free(locales);
    return country;
}

bool UsesSdl3()
{
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= 50; // reserved for sdl2-compat
}

std::string GetDeviceModel()
{
    const std::string model = ReadLine("/sys/class/dmi/id/product_name");
    return model.empty() ? "Desktop" : model;
}

std::string GetSystemDescription()
{
    utsname system{};
    uname(&system);
    return fmt::format("{} {} {}", system.sysname, system.release, system.machine);
}

namespace {
bool internetIsReachable = true;
} // namespace

bool IsInternetReachable()
{
    return internetIsReachable;
}

void SetInternetReachable(bool isReachable)
{
    internetIsReachable = isReachable;
}

} // namespace lantern
