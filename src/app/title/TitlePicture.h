// Animates the title's picture: it sways slowly, lanterns rise from the horizon, and sparks twinkle.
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
