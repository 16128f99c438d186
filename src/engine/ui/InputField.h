// Text input field. Its child "Text" shows the text, "Placeholder" is visible while there is none.
#pragma once

#include "engine/scene/WeakRef.h"
#include "engine/ui/Image.h"
#include "engine/ui/KeyInput.h"
#include "engine/ui/PointerTarget.h"
#include "engine/ui/TextEdit.h"

#include <functional>
#include <string>

namespace lantern {

class Text;

class InputField : public PointerTarget
{
public:
    const std::string& GetText() const { return m_edit.GetText(); }
    void SetText(std::string text); // without calling a handler

    void SetLimit(size_t utf16Units) { m_edit.SetLimit(utf16Units); }
    void SetDigitsOnly(bool digits) { m_edit.SetDigitsOnly(digits); }
    void SetReadOnly(bool readOnly) { m_readOnly = readOnly; }
    void SetFocusSprite(const Sprite* sprite) { m_focused.Set(sprite); } // of its image while it has the focus

    void SetOnChange(std::function<void(const std::string&)> handler) { m_change = std::move(handler); }
    void SetOnEndEdit(std::function<void(const std::string&)> handler) { m_endEdit = std::move(handler); }
    void SetOnEnter(std::function<void()> handler) { m_enter = std::move(handler); } // key
    const std::string& GetComposed() const { return m_composed; }
    bool HasFocus() const { return KeyInput::Get().GetFocusedField() == this; }

    void OnCreate() override;
    void OnHide() override;
    void OnClick() override;
    void OnDrawAfter(Painter& painter) override;

    // For KeyInput.
    void Type(std::string_view text);
    void Compose(std::string_view text);
    void Press(EditKey key);
    void EndEdit();

private:
    void Change();
    void Show();

    TextEdit m_edit;
    std::string m_composed; // by an input method, and not yet confirmed
    std::function<void(const std::string&)> m_change;
    std::function<void(const std::string&)> m_endEdit;
    std::function<void()> m_enter;
    WeakRef<Text> m_text;
    WeakRef<SceneObject> m_placeholder;
    SpriteOverride m_focused;
    double m_blinkStart = 0; // of the cursor
    bool m_readOnly = false;
};

} // namespace lantern
