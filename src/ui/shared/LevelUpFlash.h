// The flash and sound of an upgrade. Another one begins only when the last has faded, however fast a held button
// upgrades.
//
//     m_flash = &Find("Info/Ef").AddComponent<LevelUpFlash>();
//     m_flash->Show();
#pragma once

#include "engine/scene/Component.h"

namespace lantern {

class Image;

class LevelUpFlash : public Component
{
public:
    void Show(bool bSuccess = true); // nothing while the last one is visible

    void OnCreate() override;
    void OnHide() override { m_time = 0; }
    void OnUpdate() override;

private:
    void Draw();

    Image* m_image = nullptr;
    float m_time = 0; // until it has faded
};

} // namespace lantern
