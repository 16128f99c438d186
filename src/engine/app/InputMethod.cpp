#include "engine/app/InputMethod.h"

#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/InputField.h"
#include "engine/ui/KeyInput.h"

#include <algorithm>
#include <SDL.h>
#include <SDL_syswm.h>
#include <string_view>
#include <utility>
#include <X11/keysym.h>
#include <X11/Xutil.h>

namespace lantern {

namespace {

constexpr double ComposeSeconds = 0.1; // within which a letter shows up in the composed text

std::string GetComposedText()
{
    const InputField* field = KeyInput::Get().GetFocusedField();
    return field ? field->GetComposed() : "";
}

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

// A key such as Enter, or the space after a Korean word, confirms a composed text, but SDL reports the key first.
bool InputMethod::HoldsKey(const SDL_Event& event)
{
    const std::string composed = GetComposedText();
    FindUnreportedKey(event, !composed.empty());
    const bool followsKey = std::exchange(m_lastEventType, event.type) == SDL_KEYDOWN;
    const bool isTextOfKey = event.type == SDL_TEXTINPUT && followsKey && !composed.starts_with(event.text.text);
    if (composed.empty() || (event.type != SDL_KEYDOWN && !isTextOfKey))
        return false;
    m_heldKeys.push_back(event);
    return true;
}

// IBus's input method for Korean returns spaces, digits, Enter and Backspace by a message that SDL ignores. On X11, the
// key is known nevertheless.
void InputMethod::FindUnreportedKey(const SDL_Event& event, bool isComposing)
{
    const bool isComposed = (event.type == SDL_TEXTEDITING && event.edit.text[0]) ||
                            (event.type == SDL_TEXTEDITING_EXT && event.editExt.text[0]);
    if (event.type == SDL_KEYDOWN || isComposed) {
        m_unreportedKey.reset();
    } else if (event.type == SDL_TEXTINPUT) {
        m_confirmed += event.text.text;
    } else if (event.type == SDL_SYSWMEVENT && event.syswm.msg->subsystem == SDL_SYSWM_X11 &&
               event.syswm.msg->msg.x11.event.type == KeyPress) {
        if (const auto last = TakeUnreportedKey())
            m_heldKeys.push_back(*last);
        m_unreportedKey = ConvertKey(event.syswm.msg->msg.x11.event.xkey);
        m_pressTime = Clock::Get().GetRealTime();
        m_wasComposing = isComposing;
        m_confirmed.clear();
    }
}

std::optional<SDL_Event> InputMethod::TakeKey()
{
    if (!m_heldKeys.empty()) {
        const SDL_Event key = m_heldKeys.front();
        m_heldKeys.pop_front();
        return key;
    }
    const bool mayBeginText = m_unreportedKey && m_unreportedKey->type == SDL_TEXTINPUT && !m_wasComposing;
    if (mayBeginText && m_confirmed.empty() && Clock::Get().GetRealTime() < m_pressTime + ComposeSeconds)
        return std::nullopt;
    return TakeUnreportedKey();
}

std::optional<SDL_Event> InputMethod::TakeUnreportedKey()
{
    const auto key = std::exchange(m_unreportedKey, std::nullopt);
    // Otherwise the input method has used the key, for example to choose or to shorten a text.
    const bool isReturned =
        GetComposedText().empty() && (m_confirmed.empty() ? !m_wasComposing : IsHangul(m_confirmed));
    return isReturned ? key : std::nullopt;
}

void InputMethod::EndFrame()
{
    if (!Window::Get().IsOpen())
        return;
    const InputField* field = KeyInput::Get().GetFocusedField();
    const bool isActive = field != nullptr;
    if (isActive)
        ShowTextArea(*field);
    if (std::exchange(m_isActive, isActive) == isActive)
        return;
    SDL_EventState(SDL_SYSWMEVENT, isActive ? SDL_ENABLE : SDL_DISABLE); // for FindUnreportedKey
    if (!isActive)
        return SDL_StopTextInput();
    SDL_StartTextInput();
    // Some input methods confirm a text when its field loses the focus. The last field has kept it; this one must not
    // get it too.
    SDL_PumpEvents();
    SDL_FlushEvent(SDL_TEXTINPUT);
}

// Tells the input method where the text is, so that its list of candidates doesn't cover it.
void InputMethod::ShowTextArea(const InputField& field)
{
    const SceneObject& object = field.GetObject();
    const Box box = object.GetBox();
    const Vec2 from = Window::Get().FromCanvas(object.GetTransform().Apply(box.corner + Vec2{0, box.size.y}));
    const Vec2 to = Window::Get().FromCanvas(object.GetTransform().Apply(box.corner + Vec2{box.size.x, 0}));
    const Box area{from, to - from};
    if (std::exchange(m_textArea, area) == area)
        return;
    const SDL_Rect rectangle{static_cast<int>(area.corner.x), static_cast<int>(area.corner.y),
                             static_cast<int>(area.size.x), static_cast<int>(area.size.y)};
    SDL_SetTextInputRect(&rectangle);
}

} // namespace lantern
