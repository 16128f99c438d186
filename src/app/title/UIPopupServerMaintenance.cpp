#include "app/title/UIPopupServerMaintenance.h"

#include "core/GameConstants.h"
#include "core/GameOptions.h"
#include "engine/device/Device.h"
#include "ui/GameManager.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupServerMaintenance);

namespace {

bool IsKorean()
{
    return GameOptions::Instance().GetLanguage() == LanguageType::KOR;
}

} // namespace

void UIPopupServerMaintenance::OnCreate()
{
    Bind("BtnNaver", &UIPopupServerMaintenance::OnClickCommunity);
    Bind("BtnDiscord", &UIPopupServerMaintenance::OnClickCommunity);
    Bind("BtnOK", &UIPopupServerMaintenance::OnClickOk);
}

void UIPopupServerMaintenance::Reset()
{
    SetShown("BtnNaver", IsKorean());
    SetShown("BtnDiscord", !IsKorean());
}

void UIPopupServerMaintenance::OnClickCommunity()
{
    OpenLink(IsKorean() ? GameConstants::CommunityUrl : GameConstants::CommunityChatUrl);
}

void UIPopupServerMaintenance::OnClickOk()
{
    GameManager::Instance().Quit();
}

} // namespace lantern
