/*
 * Decides when a component counts as active, and tells it through OnShow or OnHide when enabling
 * or disabling changes that.
 */
#include "engine/scene/Component.h"

#include "engine/scene/SceneObject.h"

namespace lantern {

TaskScope Component::GetTaskScope() const
{
    return m_object ? m_object->GetTaskScope() : TaskScope();
}

bool Component::IsActive() const
{
    return m_enabled && m_object && m_object->IsActive();
}

void Component::SetEnabled(bool enabled)
{
    if (m_enabled == enabled)
        return;
    // Until m_created is set only the flag changes, without a callback.
    const bool visible = m_created && m_object->IsActive();
    // Set before the callbacks, so IsActive already gives the new answer inside them.
    m_enabled = enabled;
    if (visible && enabled)
        OnShow();
    else if (visible)
        OnHide();
}

} // namespace lantern
