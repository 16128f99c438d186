#include "engine/app/WindowInput.h"

#include "engine/device/Device.h"
#include "engine/draw/Window.h"
#include "engine/ui/InputField.h"
#include "engine/ui/PointerInput.h"

#include <SDL.h>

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

void PressKey(const SDL_Keysym& key)
{
    static constexpr std::pair<SDL_Keycode, EditKey> editKeys[] = {
        {SDLK_LEFT, EditKey::Left},    {SDLK_RIGHT, EditKey::Right},         {SDLK_HOME, EditKey::Home},
        {SDLK_END, EditKey::End},      {SDLK_BACKSPACE, EditKey::Backspace}, {SDLK_DELETE, EditKey::Delete},
        {SDLK_RETURN, EditKey::Enter}, {SDLK_KP_ENTER, EditKey::Enter}};
    KeyInput& keys = KeyInput::Get();
    if (key.sym == SDLK_ESCAPE || key.sym == SDLK_AC_BACK)
        return keys.PressBack();
    if (key.sym == SDLK_v && (key.mod & (KMOD_CTRL | KMOD_GUI)))
        return keys.Type(GetClipboard());
    for (const auto& [code, editKey] : editKeys)
        if (key.sym == code)
            keys.Press(editKey);
}

} // namespace

WindowInput::WindowInput()
{
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // otherwise SDL sends long texts in pieces
}

void WindowInput::HandleEvent(const SDL_Event& event)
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
        PressKey(event.key.keysym);
        break;
    case SDL_TEXTINPUT:
        KeyInput::Get().Type(event.text.text);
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
    PointerInput::Get().EndFrame();
    KeyInput::Get().EndFrame();
    const InputField* field = KeyInput::Get().GetFocusedField();
    if (m_isTextInputActive == (field != nullptr) || !Window::Get().IsOpen())
        return;
    m_isTextInputActive = field != nullptr;
    if (!m_isTextInputActive)
        return SDL_StopTextInput();
    const CanvasView& view = Window::Get().GetView();
    const Vec2 size = field->GetObject().GetSize() * view.scale;
    const Vec2 centre = view.ToPixel(field->GetObject().GetCanvasPosition());
    const SDL_Rect area{static_cast<int>(centre.x - size.x / 2), static_cast<int>(centre.y - size.y / 2),
                        static_cast<int>(size.x), static_cast<int>(size.y)};
    SDL_SetTextInputRect(&area);
    SDL_StartTextInput();
}

} // namespace lantern
