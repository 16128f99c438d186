// The flash on something that has just become stronger. While a button is held, its rate is limited.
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
    void Show(bool bSuccess = true); // with its sound; nothing while it still flashes

    void OnCreate() override;
    void OnHide() override { m_time = 0; }
    void OnUpdate() override;

private:
    void Draw();

    Image* m_image = nullptr;
    float m_time = 0; // that it still lasts
};

} // namespace lantern
