// The system's input method (IME), with which players compose Korean, Japanese or Chinese texts. Gives the text field
// each key after the text that it confirms, and tells the input method where the field is.
#pragma once

#include "engine/scene/Geometry.h"

#include <optional>
#include <SDL_events.h>
#include <string>
#include <vector>

namespace lantern {

class InputField;

class InputMethod
{
public:
    // Expects all events. Returns those that are due now, among them keys that SDL has reported too early or not at
    // all.
    std::vector<SDL_Event> Reorder(const SDL_Event& event);
    std::vector<SDL_Event> TakeHeldKeys(); // at the end of a frame
    void EndFrame();                       // shows the input method while a text field has the focus

private:
    bool HoldsKey(const SDL_Event& event);
    bool ReturnsKey(const SDL_Event& event);
    void ShowTextArea(const InputField& field);

    std::vector<SDL_Event> m_heldKeys; // until the composed text is confirmed
    unsigned m_lastEventType = 0;

    std::optional<SDL_Event> m_unreportedKey; // was pressed, but not reported by SDL so far
    bool m_wasComposing = false;              // when it was pressed
    std::string m_confirmed;                  // since then

    bool m_isActive = true; // SDL's initial state
    Box m_textArea;         // of the text field, in the window's coordinates from the upper left corner
};

} // namespace lantern
