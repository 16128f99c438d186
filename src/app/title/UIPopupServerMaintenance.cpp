#include "app/title/UIPopupServerMaintenance.h"

#include "core/GameOptions.h"
#include "ui/ExternalLinks.h"
#include "ui/GameManager.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupServerMaintenance);

void UIPopupServerMaintenance::OnCreate()
{
    for (const char* button : {"BtnNaver", "BtnDiscord"})
        Find(button).GetOrAddComponent<Button>().SetOnClick(&OpenCommunity);
    Bind("BtnOK", &UIPopupServerMaintenance::OnClickOk);
}

void UIPopupServerMaintenance::Reset()
{
    const bool bKorean = GameOptions::Instance().GetLanguage() == LanguageType::KOR;
    SetShown("BtnNaver", HasCommunity() && bKorean);
    SetShown("BtnDiscord", HasCommunity() && !bKorean);
    if (!HasCommunity())
        Find("BtnOK").SetX(0);
}

void UIPopupServerMaintenance::OnClickOk()
{
    GameManager::Instance().Quit();
}

} // namespace lantern
