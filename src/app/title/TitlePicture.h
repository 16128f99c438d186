// Moves the picture behind the title: the party on the road at night is seen from a slowly swaying branch, while
// lanterns rise into the sky.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"

namespace lantern {

class TitlePicture : public Component
{
public:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDraw(Painter& painter) override;

private:
    void DrawLantern(Painter& painter, int number) const;
    void DrawSpark(Painter& painter, int number) const;

    const Sprite* m_lantern = nullptr;
    const Sprite* m_spark = nullptr;
    const Sprite* m_glow = nullptr;
};

} // namespace lantern
