#include "app/title/UIPopupTerms.h"

#include "core/GameOptions.h"
#include "ui/ExternalLinks.h"
#include "ui/MainScreen.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupTerms);

void UIPopupTerms::OnCreate()
{
    Find("BtnTerms").GetOrAddComponent<Button>().SetOnClick(&OpenTerms);
    Bind("BtnOK", &UIPopupTerms::OnClickOk);
}

void UIPopupTerms::OnClickOk()
{
    GameOptions::Instance().SetTerms(true);
    OnClickEsc();
    UIManager::Instance().GetTitle()->Reset();
}

} // namespace lantern
