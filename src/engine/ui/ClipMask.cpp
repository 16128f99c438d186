#include "engine/ui/ClipMask.h"

#include "engine/draw/Painter.h"
#include "engine/scene/SceneObject.h"

namespace lantern {

void ClipMask::OnDraw(Painter& painter)
{
    painter.PushClip(GetObject().GetBox(), m_fade);
}

void ClipMask::OnDrawAfter(Painter& painter)
{
    painter.PopClip();
}

} // namespace lantern
