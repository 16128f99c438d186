#include "engine/ui/Clip.h"

#include "engine/draw/Painter.h"
#include "engine/scene/SceneObject.h"

namespace lantern {

void Clip::OnDraw(Painter& painter)
{
    painter.PushClip(GetObject().GetBox(), m_fade);
}

void Clip::OnDrawAfter(Painter& painter)
{
    painter.PopClip();
}

} // namespace lantern
