// The back key, and text on its way into the input field that is being written in. The window feeds it, as do scripts
// and tests.
#pragma once

#include "engine/scene/WeakRef.h"

#include <string_view>

namespace lantern {

class InputField;
class SceneObject;

enum class EditKey
{
    Left,
    Right,
    Home,
    End,
    Backspace,
    Delete,
    Enter
};

class KeyInput
{
public:
    static KeyInput& Get();

    void PressBack();                              // ends writing first; only the next one is for the screens
    bool WasBackPressed() const { return m_back; } // in this frame
    void EndFrame() { m_back = false; }

    void Type(std::string_view text);    // typed, pasted, or chosen in an input method
    void Compose(std::string_view text); // what an input method shows before the choice
    void Press(EditKey key);

    // The field that is being written in, or none. While there is one the window keeps the input method on, beside it.
    InputField* GetFocusedField() const { return m_field.Get(); }
    void SetFocus(InputField& field);
    void EndEdit();
    void EndEditUnlessIn(const SceneObject* touched);
    void DropFocus(const InputField& field); // it is hidden: its OnEndEdit isn't called

private:
    WeakRef<InputField> m_field;
    bool m_back = false;
};

} // namespace lantern
