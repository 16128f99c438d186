#include "ui/shared/LevelUpFlash.h"

#include "engine/device/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"

#include <random>

namespace lantern {

namespace {
constexpr float FlashSeconds = 0.15f;
} // namespace

void LevelUpFlash::OnCreate()
{
    m_image = &GetObject().GetOrAddComponent<Image>();
    GetObject().SetActive(false);
}

void LevelUpFlash::Show(bool bSuccess)
{
    if (m_time > 0)
        return;
    static std::minstd_rand random; // only for the eye
    SceneObject& object = GetObject();
    object.SetActive(true);
    object.SetRotation({0, 0, std::uniform_real_distribution<float>(0, 360)(random)});
    m_time = FlashSeconds;
    Draw();
    m_image->SetSprite(GetSprite(bSuccess ? "LevelUp_Ef" : "LevelUp_Ef_Fail"));
    SoundService::Instance().PlaySound(bSuccess ? SoundId::UI_LEVEL_UP : SoundId::UI_LEVEL_UP_FAIL);
}

void LevelUpFlash::OnUpdate()
{
    m_time -= static_cast<float>(Clock::Get().GetDelta());
    if (m_time > 0)
        Draw();
    else
        GetObject().SetActive(false);
}

void LevelUpFlash::Draw()
{
    m_image->SetAlpha(m_time * 8);
    GetObject().SetScale(0.7f + m_time * 3);
}

} // namespace lantern
