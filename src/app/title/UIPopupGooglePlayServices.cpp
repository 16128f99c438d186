#include "app/title/UIPopupGooglePlayServices.h"

#include "core/Edition.h"
#include "engine/device/Device.h"
#include "ui/GameManager.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGooglePlayServices);

void UIPopupGooglePlayServices::OnCreate()
{
    Bind("BtnOK", &UIPopupGooglePlayServices::OnClickOk);
}

void UIPopupGooglePlayServices::OnClickOk()
{
    OpenLink(GameConstants::PlayServicesStoreUrl);
    GameManager::Instance().Quit();
}

} // namespace lantern
