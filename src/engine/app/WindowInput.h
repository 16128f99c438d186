// Passes the window's events to the widgets: touch, mouse, keys and texts.
#pragma once

#include "engine/app/InputMethod.h"

#include <SDL_events.h>

namespace lantern {

class WindowInput
{
public:
    WindowInput();
    void HandleEvent(const SDL_Event& event);
    void EndFrame();

private:
    void Dispatch(const SDL_Event& event);

    InputMethod m_inputMethod;
};

} // namespace lantern
