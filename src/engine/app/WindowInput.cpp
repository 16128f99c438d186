#include "engine/app/WindowInput.h"

#include "engine/device/Device.h"
#include "engine/draw/Window.h"
#include "engine/ui/KeyInput.h"
#include "engine/ui/PointerInput.h"

#include <algorithm>
#include <SDL.h>
#include <string>
#include <utility>

namespace lantern {

namespace {

Vec2 GetCanvasPosition(Sint32 x, Sint32 y)
{
    return Window::Get().ToCanvas(static_cast<float>(x), static_cast<float>(y));
}

// Touch events have coordinates from 0 to 1.
Vec2 GetCanvasPosition(const SDL_TouchFingerEvent& finger)
{
    int width = 1;
    int height = 1;
    if (SDL_Window* window = SDL_GetWindowFromID(finger.windowID))
        SDL_GetWindowSize(window, &width, &height);
    return Window::Get().ToCanvas(finger.x * static_cast<float>(width), finger.y * static_cast<float>(height));
}

int GetPointerId(const SDL_TouchFingerEvent& finger)
{
    return static_cast<int>(finger.fingerId) + 1;
}

bool IsLeftMouse(const SDL_MouseButtonEvent& button)
{
    return button.which != SDL_TOUCH_MOUSEID && button.button == SDL_BUTTON_LEFT;
}

// Fields have one line: without spaces, the words around a line break would be joined.
std::string GetClipboardLine()
{
    std::string text = GetClipboard();
    text.erase(text.find_last_not_of("\r\n") + 1);
    std::erase(text, '\r');
    std::ranges::replace_if(text, [](char letter) { return letter == '\n' || letter == '\t'; }, ' ');
    return text;
}

// Layouts without Latin letters, such as the Russian one, have another letter on this key.
bool IsKeyV(const SDL_Keysym& key)
{
    return key.sym == SDLK_v || (key.sym > 127 && key.scancode == SDL_SCANCODE_V);
}

// In such layouts, X11 sends a letter even if the key is pressed together with Ctrl.
void DropTextOfKey()
{
    SDL_Event next;
    if (SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) == 1 && next.type == SDL_TEXTINPUT)
        SDL_PeepEvents(&next, 1, SDL_GETEVENT, SDL_TEXTINPUT, SDL_TEXTINPUT);
}

void PressKey(const SDL_KeyboardEvent& event)
{
    static constexpr std::pair<SDL_Keycode, EditKey> editKeys[] = {
        {SDLK_LEFT, EditKey::Left},    {SDLK_RIGHT, EditKey::Right},         {SDLK_HOME, EditKey::Home},
        {SDLK_END, EditKey::End},      {SDLK_BACKSPACE, EditKey::Backspace}, {SDLK_DELETE, EditKey::Delete},
        {SDLK_RETURN, EditKey::Enter}, {SDLK_KP_ENTER, EditKey::Enter}};
    KeyInput& keys = KeyInput::Get();
    const SDL_Keysym& key = event.keysym;
    if (key.sym == SDLK_ESCAPE || key.sym == SDLK_AC_BACK) {
        if (!event.repeat) // a key that is held closes only one screen
            keys.PressBack();
        return;
    }
    if (IsKeyV(key) && (key.mod & (KMOD_CTRL | KMOD_GUI)))
        return keys.Type(GetClipboardLine());
    for (const auto& [code, editKey] : editKeys)
        if (key.sym == code)
            keys.Press(editKey);
}

void HandleKey(const SDL_Event& event)
{
    if (event.type == SDL_TEXTINPUT)
        KeyInput::Get().Type(event.text.text);
    else
        PressKey(event.key);
}

} // namespace

WindowInput::WindowInput()
{
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // otherwise SDL sends long texts in pieces
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that activates the window counts, too
}

void WindowInput::HandleEvent(const SDL_Event& event)
{
    for (const SDL_Event& next : m_inputMethod.Reorder(event))
        Dispatch(next);
    const int modifiers = event.type == SDL_KEYDOWN ? event.key.keysym.mod : 0;
    if ((modifiers & (KMOD_CTRL | KMOD_GUI)) && !(modifiers & KMOD_ALT))
        DropTextOfKey();
}

void WindowInput::Dispatch(const SDL_Event& event)
{
    PointerInput& pointer = PointerInput::Get();
    switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
        if (IsLeftMouse(event.button))
            pointer.Press(GetCanvasPosition(event.button.x, event.button.y));
        break;
    case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID)
            pointer.Move(GetCanvasPosition(event.motion.x, event.motion.y));
        break;
    case SDL_MOUSEBUTTONUP:
        if (IsLeftMouse(event.button))
            pointer.Release(GetCanvasPosition(event.button.x, event.button.y));
        break;
    case SDL_MOUSEWHEEL:
        pointer.Wheel(GetCanvasPosition(event.wheel.mouseX, event.wheel.mouseY), event.wheel.preciseY);
        break;
    case SDL_FINGERDOWN:
        pointer.Press(GetCanvasPosition(event.tfinger), GetPointerId(event.tfinger));
        break;
    case SDL_FINGERMOTION:
        pointer.Move(GetCanvasPosition(event.tfinger), GetPointerId(event.tfinger));
        break;
    case SDL_FINGERUP:
        pointer.Release(GetCanvasPosition(event.tfinger), GetPointerId(event.tfinger));
        break;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST)
            pointer.CancelAll();
        break;
    case SDL_KEYDOWN:
    case SDL_TEXTINPUT:
        HandleKey(event);
        break;
    case SDL_TEXTEDITING:
        KeyInput::Get().Compose(event.edit.text);
        break;
    case SDL_TEXTEDITING_EXT: // a long text
        KeyInput::Get().Compose(event.editExt.text);
        SDL_free(event.editExt.text);
        break;
    }
}

void WindowInput::EndFrame()
{
    for (const SDL_Event& key : m_inputMethod.TakeHeldKeys())
        HandleKey(key);
    PointerInput::Get().EndFrame();
    KeyInput::Get().EndFrame();
    m_inputMethod.EndFrame();
}

} // namespace lantern
