#include "engine/ui/KeyInput.h"

#include "engine/ui/InputField.h"
#include "engine/ui/PointerInput.h"

namespace lantern {

KeyInput& KeyInput::Get()
{
    static KeyInput input;
    return input;
}

void KeyInput::PressBack()
{
    if (m_field)
        return EndEdit();
    m_back = true;
    PointerInput::Get().AcceptNewTargets();
}

void KeyInput::Type(std::string_view text)
{
    if (m_field)
        m_field->Type(text);
}

void KeyInput::Compose(std::string_view text)
{
    if (m_field)
        m_field->Compose(text);
}

void KeyInput::Press(EditKey key)
{
    if (m_field)
        m_field->Press(key);
}

void KeyInput::SetFocus(InputField& field)
{
    if (m_field == &field)
        return;
    EndEdit();
    m_field = field;
}

void KeyInput::EndEdit()
{
    if (const WeakRef<InputField> field = std::exchange(m_field, {}))
        field->EndEdit();
}

void KeyInput::DropFocus(const InputField& field)
{
    if (m_field == &field)
        m_field = {};
}

void KeyInput::EndEditUnlessIn(const SceneObject* touched)
{
    if (m_field && &m_field->GetObject() != touched)
        EndEdit();
}

} // namespace lantern
