// Keyboard input: passes text and keys to the focused input field, and the back key to screens. Called by the window,
// scripts and tests.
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

    void PressBack();                              // if an input field has the focus, only ends its edit
    bool WasBackPressed() const { return m_back; } // in this frame
    void EndFrame() { m_back = false; }

    void Type(std::string_view text);    // also pasted, or confirmed in an input method
    void Compose(std::string_view text); // shown by an input method before it is confirmed
    void Press(EditKey key);

    InputField* GetFocusedField() const { return m_field.Get(); }
    void SetFocus(InputField& field);
    void EndEdit();
    void EndEditUnlessIn(const SceneObject* touched);
    void DropFocus(const InputField& field); // without calling OnEndEdit, because the field is hidden

private:
    WeakRef<InputField> m_field;
    bool m_back = false;
};

} // namespace lantern
