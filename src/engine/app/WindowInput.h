// Passes the window's events to the widgets: touch, mouse, keys, and input methods for texts.
#pragma once

union SDL_Event;

namespace lantern {

class WindowInput
{
public:
    void HandleEvent(const SDL_Event& event);
    void EndFrame(); // the input method is on while a field is being written in, and opens beside it

private:
    bool m_writing = true; // as the library begins
};

} // namespace lantern
