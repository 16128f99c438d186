// The system's input method, with which players compose Korean, Japanese or Chinese texts. Finds out which keys it
// leaves to the game, and tells it where the text field is.
#pragma once

#include "engine/scene/Geometry.h"

#include <deque>
#include <optional>
#include <SDL_events.h>
#include <string>

namespace lantern {

class InputField;

class InputMethod
{
public:
    bool HoldsKey(const SDL_Event& event); // expects all events; true if TakeKey returns this one later
    std::optional<SDL_Event> TakeKey();    // at the end of a frame: the next SDL_KEYDOWN or SDL_TEXTINPUT, if any
    void EndFrame();                       // shows the input method while a text field has the focus

private:
    void FindUnreportedKey(const SDL_Event& event, bool isComposing);
    std::optional<SDL_Event> TakeUnreportedKey();
    void ShowTextArea(const InputField& field);

    std::deque<SDL_Event> m_heldKeys; // until the composed text is confirmed
    unsigned m_lastEventType = 0;

    std::optional<SDL_Event> m_unreportedKey; // was pressed, but not reported by SDL so far
    double m_pressTime = 0;
    bool m_wasComposing = false; // when it was pressed
    std::string m_confirmed;     // since then

    bool m_isActive = true; // SDL's initial state
    Box m_textArea;         // of the text field, in the window's coordinates from the upper left corner
};

} // namespace lantern
