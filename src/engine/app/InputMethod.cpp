#include "engine/app/InputMethod.h"

#include "engine/device/Device.h"
#include "engine/draw/Window.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/InputField.h"
#include "engine/ui/KeyInput.h"

#include <algorithm>
#include <cctype>
#include <SDL.h>
#include <SDL_syswm.h>
#include <string_view>
#include <utility>
#include <X11/keysym.h>
#include <X11/Xutil.h>

namespace lantern {

namespace {

std::string GetComposedText()
{
    const InputField* field = KeyInput::Get().GetFocusedField();
    return field ? field->GetComposed() : "";
}

// Null for other events, and without X11.
const XKeyEvent* GetKeyPress(const SDL_Event& event)
{
    if (event.type != SDL_SYSWMEVENT || event.syswm.msg->subsystem != SDL_SYSWM_X11)
        return nullptr;
    const XEvent& original = event.syswm.msg->msg.x11.event;
    return original.type == KeyPress ? &original.xkey : nullptr;
}

// An event watch: SDL calls it before it asks the input method about a key.
int PrepareKey(void*, SDL_Event* event)
{
    const XKeyEvent* key = GetKeyPress(*event);
    if (!key)
        return 0;
    // SDL would ask about all waiting keys, and only then read the answers. Reading those to the last key now keeps
    // keys and answers in order.
    std::vector<XEvent> waiting;
    for (XEvent next; XCheckMaskEvent(key->display, ~0L, &next);)
        waiting.push_back(next);
    SDL_PumpEvents();
    for (; !waiting.empty(); waiting.pop_back())
        XPutBackEvent(key->display, &waiting.back());
    // SDL doesn't know about Ctrl if the input method has used that key, and tells it only about modifiers on the left.
    int modifiers = SDL_GetModState() & ~(KMOD_SHIFT | KMOD_CTRL);
    modifiers |= key->state & ShiftMask ? KMOD_LSHIFT : 0;
    modifiers |= key->state & ControlMask ? KMOD_LCTRL : 0;
    SDL_SetModState(static_cast<SDL_Keymod>(modifiers));
    return 0;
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
    const bool isLetter = std::isalpha(static_cast<unsigned char>(text[0])) != 0; // ibus-hangul composes these
    if (switchesMode || isLetter || (key.state & (ControlMask | Mod1Mask | Mod4Mask)))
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

std::vector<SDL_Event> InputMethod::Reorder(const SDL_Event& event)
{
    if (const XKeyEvent* key = GetKeyPress(event)) { // all answers to the last key have arrived
        m_unreportedKey = ConvertKey(*key);
        m_wasComposing = !GetComposedText().empty();
        m_confirmed.clear();
        return TakeHeldKeys();
    }
    std::vector<SDL_Event> events;
    (HoldsKey(event) ? m_heldKeys : events).push_back(event);
    if (ReturnsKey(event))
        events.push_back(*std::exchange(m_unreportedKey, std::nullopt));
    return events;
}

std::vector<SDL_Event> InputMethod::TakeHeldKeys()
{
    return std::exchange(m_heldKeys, {});
}

// A key such as Enter, or the space after a Korean word, confirms a composed text, but SDL reports the key first.
bool InputMethod::HoldsKey(const SDL_Event& event)
{
    const std::string composed = GetComposedText();
    const bool followsKey = std::exchange(m_lastEventType, event.type) == SDL_KEYDOWN;
    const bool isTextOfKey = event.type == SDL_TEXTINPUT && followsKey && !composed.starts_with(event.text.text);
    return !composed.empty() && (event.type == SDL_KEYDOWN || isTextOfKey);
}

// Until version 1.5.4, ibus-hangul returns spaces, digits, Enter and Backspace by a message that SDL ignores. Just
// before it, ibus-hangul reports that nothing is composed any more.
bool InputMethod::ReturnsKey(const SDL_Event& event)
{
    const bool isEnd = event.type == SDL_TEXTEDITING && !event.edit.text[0];
    const bool isComposing = !isEnd && (event.type == SDL_TEXTEDITING || event.type == SDL_TEXTEDITING_EXT);
    if (event.type == SDL_KEYDOWN || isComposing)
        m_unreportedKey.reset();
    else if (event.type == SDL_TEXTINPUT)
        m_confirmed += event.text.text;
    // Otherwise the input method has used the key, for example to choose or to shorten a text.
    return isEnd && m_unreportedKey && (m_confirmed.empty() ? !m_wasComposing : IsHangul(m_confirmed));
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
    if (!UsesSdl3()) {                                                       // that reports all keys in the right order
        SDL_EventState(SDL_SYSWMEVENT, isActive ? SDL_ENABLE : SDL_DISABLE); // for GetKeyPress
        (isActive ? SDL_AddEventWatch : SDL_DelEventWatch)(PrepareKey, nullptr);
    }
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
