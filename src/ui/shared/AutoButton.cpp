#include "ui/shared/AutoButton.h"

namespace lantern {

void AutoButton::OnCreate()
{
    SetOnClick([this] {
        m_option->Set(!m_option->IsOn());
        Show();
    });
}

void AutoButton::Reset(const AutoOption& option)
{
    m_option = &option;
    Show();
}

void AutoButton::Show() const
{
    SetShown("IconOn", m_option->IsOn());
    SetShown("IconOff", !m_option->IsOn());
}

} // namespace lantern
