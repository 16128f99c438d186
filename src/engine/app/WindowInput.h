// Passes the window's events to the widgets: touch, mouse, keys, and input methods for texts.
#pragma once

union SDL_Event;

namespace lantern {

class WindowInput
{
public:
    WindowInput();
    void HandleEvent(const SDL_Event& event);
    void EndFrame(); // shows the input method while a text field has the focus

private:
    bool m_isTextInputActive = true; // SDL's initial state
};

} // namespace lantern
