// Finds keys that an input method returns unused to a text field, and SDL doesn't report. That of IBus for Korean does
// so with spaces, digits, Enter and Backspace. Works on X11 only.
#pragma once

#include <optional>
#include <SDL_events.h>
#include <string>

namespace lantern {

class ReturnedKeys
{
public:
    void HandleEvent(const SDL_Event& event, bool isComposing);
    // A key that was returned in this frame: an event of type SDL_KEYDOWN or SDL_TEXTINPUT.
    std::optional<SDL_Event> Take(bool isComposing);

private:
    std::optional<SDL_Event> m_key; // was pressed, but not reported by SDL so far
    bool m_wasComposing = false;    // when it was pressed
    std::string m_confirmed;        // by the input method since then
};

} // namespace lantern
