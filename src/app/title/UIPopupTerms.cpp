#include "app/title/UIPopupTerms.h"

#include "core/GameConstants.h"
#include "core/GameOptions.h"
#include "engine/device/Device.h"
#include "ui/MainScreen.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupTerms);

void UIPopupTerms::OnCreate()
{
    Bind("BtnTerms", &UIPopupTerms::OnClickTerms);
    Bind("BtnOK", &UIPopupTerms::OnClickOk);
}

void UIPopupTerms::OnClickTerms()
{
    OpenLink(GameConstants::TermsUrl);
}

void UIPopupTerms::OnClickOk()
{
    GameOptions::Instance().SetTerms(true);
    OnClickEsc();
    UIManager::Instance().GetTitle()->Reset();
}

} // namespace lantern
