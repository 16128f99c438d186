// Passes the window's events to the widgets: touch, mouse, keys, and input methods for texts.
#pragma once

#include "engine/app/ReturnedKeys.h"
#include "engine/scene/Geometry.h"

#include <SDL_events.h>
#include <vector>

namespace lantern {

class InputField;

class WindowInput
{
public:
    WindowInput();
    void HandleEvent(const SDL_Event& event);
    void EndFrame(); // shows the input method while a text field has the focus

private:
    bool HoldsKey(const SDL_Event& event);
    void UpdateInputMethod(const InputField* field); // null: no field has the focus
    void ShowTextArea(const InputField& field);

    std::vector<SDL_Event> m_heldKeys; // until the text is confirmed that an input method composes
    unsigned m_lastEventType = 0;
    ReturnedKeys m_returnedKeys;
    bool m_isTextInputActive = true; // SDL's initial state
    Box m_textArea;                  // of the text field, in the window's coordinates from the upper left corner
};

} // namespace lantern
