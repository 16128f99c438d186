#include "engine/ui/InputField.h"

#include "engine/device/Clock.h"
#include "engine/draw/Painter.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"

#include <cmath>

namespace lantern {

void InputField::OnCreate()
{
    SceneObject* text = GetObject().Find("Text");
    m_text = text ? text->GetComponent<Text>() : nullptr;
    m_placeholder = GetObject().Find("Placeholder");
    Show();
}

void InputField::SetText(std::string text)
{
    m_edit.SetText(std::move(text));
    m_composed.clear();
    Show();
}

void InputField::OnClick()
{
    if (m_readOnly)
        return;
    KeyInput::Get().SetFocus(*this);
    m_edit.MoveEnd();
    Show();
}

void InputField::OnHide()
{
    KeyInput::Get().DropFocus(*this);
    m_focused.Show(GetObject(), false);
}

void InputField::OnDrawAfter(Painter& painter)
{
    const double blink = Clock::Get().GetRealTime() - m_blinkStart;
    if (!HasFocus() || !m_text || blink - std::floor(blink) > 0.5)
        return;
    painter.SetTransform(m_text->GetObject().GetTransform());
    painter.DrawBox(m_text->FindCursor(m_edit.GetCursor() + m_composed.size()), m_text->GetColour());
}

void InputField::Type(std::string_view text)
{
    m_composed.clear();
    m_edit.Insert(text);
    Change();
}

void InputField::Compose(std::string_view text)
{
    m_composed = text;
    Show();
}

void InputField::Press(EditKey key)
{
    if (!m_composed.empty())
        return; // the key belongs to the input method
    switch (key) {
    case EditKey::Left:
        m_edit.MoveLeft();
        break;
    case EditKey::Right:
        m_edit.MoveRight();
        break;
    case EditKey::Home:
        m_edit.MoveHome();
        break;
    case EditKey::End:
        m_edit.MoveEnd();
        break;
    case EditKey::Backspace:
        m_edit.Backspace();
        return Change();
    case EditKey::Delete:
        m_edit.Delete();
        return Change();
    case EditKey::Enter:
        KeyInput::Get().EndEdit();
        if (const auto handler = m_enter)
            handler();
        return;
    }
    Show();
}

void InputField::EndEdit()
{
    if (!m_composed.empty())
        Type(std::string(m_composed)); // a Korean syllable, for example, is only confirmed by the next key
    Show();
    if (const auto handler = m_endEdit)
        handler(std::string(GetText())); // a copy, because the handler may change the text
}

void InputField::Change()
{
    Show();
    if (const auto handler = m_change)
        handler(std::string(GetText()));
}

void InputField::Show()
{
    std::string text = GetText();
    text.insert(m_edit.GetCursor(), m_composed);
    if (m_placeholder)
        m_placeholder->SetActive(text.empty());
    if (m_text) {
        m_text->GetObject().SetActive(!text.empty());
        m_text->SetText(std::move(text));
    }
    m_focused.Show(GetObject(), HasFocus());
    m_blinkStart = Clock::Get().GetRealTime();
}

} // namespace lantern
