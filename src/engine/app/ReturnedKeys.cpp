#include "engine/app/ReturnedKeys.h"

#include <algorithm>
#include <SDL_keycode.h>
#include <SDL_syswm.h>
#include <string_view>
#include <utility>
#include <X11/keysym.h>
#include <X11/Xutil.h>

namespace lantern {

namespace {

bool IsHangul(std::string_view text)
{
    for (; !text.empty(); text.remove_prefix(std::min<size_t>(3, text.size()))) {
        const std::string_view letter = text.substr(0, 3); // all of them have three bytes
        if ((letter < "ㄱ" || letter > "ㆎ") && (letter < "가" || letter > "힣"))
            return false;
    }
    return true;
}

std::optional<SDL_Event> ConvertKey(XKeyEvent key)
{
    static constexpr std::pair<KeySym, SDL_Keycode> cursorKeys[] = {
        {XK_Left, SDLK_LEFT}, {XK_Right, SDLK_RIGHT}, {XK_Home, SDLK_HOME}, {XK_End, SDLK_END}};
    char text[8] = "";
    KeySym symbol = NoSymbol;
    const int length = XLookupString(&key, text, sizeof(text), &symbol, nullptr);
    const bool switchesMode = text[0] == ' ' && (key.state & ShiftMask);
    if (switchesMode || (key.state & (ControlMask | Mod1Mask | Mod4Mask)))
        return std::nullopt;
    SDL_Event event{.type = SDL_KEYDOWN};
    for (const auto& [code, sdlCode] : cursorKeys)
        if (symbol == code)
            event.key.keysym.sym = sdlCode;
    if (length == 1 && text[0] >= ' ' && text[0] <= '~') {
        event.type = SDL_TEXTINPUT;
        event.text.text[0] = text[0];
    } else if (length == 1) {
        event.key.keysym.sym = text[0]; // Enter, Escape, Backspace and Delete have the same codes
    }
    return event;
}

} // namespace

void ReturnedKeys::HandleEvent(const SDL_Event& event, bool isComposing)
{
    if (event.type == SDL_KEYDOWN) {
        m_key.reset();
    } else if (event.type == SDL_TEXTINPUT) {
        m_confirmed += event.text.text;
    } else if (event.type == SDL_SYSWMEVENT && event.syswm.msg->subsystem == SDL_SYSWM_X11 &&
               event.syswm.msg->msg.x11.event.type == KeyPress) {
        m_key = ConvertKey(event.syswm.msg->msg.x11.event.xkey);
        m_wasComposing = isComposing;
        m_confirmed.clear();
    }
}

std::optional<SDL_Event> ReturnedKeys::Take(bool isComposing)
{
    const auto key = std::exchange(m_key, std::nullopt);
    // Otherwise the input method has used the key, for example to choose or to shorten a text.
    const bool isReturned = !isComposing && (m_confirmed.empty() ? !m_wasComposing : IsHangul(m_confirmed));
    return isReturned ? key : std::nullopt;
}

} // namespace lantern
