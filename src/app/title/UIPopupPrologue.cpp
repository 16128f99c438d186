#include "app/title/UIPopupPrologue.h"

#include "app/title/UITitle.h"
#include "engine/motion/Tween.h"
#include "features/events/GuideProgress.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupPrologue);

namespace {

constexpr int PageCount = 4;
constexpr float CrossFadeSeconds = 0.5f;

void PlayMusic(SoundId music)
{
    SoundService::Instance().StopBgm();
    SoundService::Instance().PlaySound(music);
}

} // namespace

void UIPopupPrologue::Reset()
{
    Find<Image>("Root/4/Title").SetSprite(GetTitleLogo());
    ShowPage(0);
    UIManager::Instance().ShowScreenFadeDark(CrossFadeSeconds);
    PlayMusic(SoundId::BGM_PROLOGUE);
}

void UIPopupPrologue::ShowPage(int page)
{
    m_nIndex = page;
    for (int i = 0; i < PageCount; ++i) {
        SetShown(fmt::format("Box/{}", i + 1), i == page);
        SetShown(fmt::format("Root/{}", i + 1), i == page || i == page - 1); // cross-fades
    }
    SceneObject& picture = Find(fmt::format("Root/{}", page + 1));
    picture.SetOpacity(page > 0 ? 0 : 1);
    Tween::Fade(picture, 1, CrossFadeSeconds);
}

void UIPopupPrologue::OnClickEsc()
{
    if (m_nIndex + 1 < PageCount)
        return ShowPage(m_nIndex + 1);
    UIPopupBase::OnClickEsc();
    Player().Guide().StartCurrentGuide();
    PlayMusic(SoundId::BGM_LOBBY);
}

} // namespace lantern
