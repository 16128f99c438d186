/*
 * Redraws the open DeckPage, if there is one, on Reset and again after the prompt is closed by its
 * cancel button or Esc, which share one handler.
 */
#include "features/characters/screens/UIPopupCharCameraProcess.h"

#include "features/characters/screens/DeckPage.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharCameraProcess);

void UIPopupCharCameraProcess::OnCreate()
{
    Bind("btnCancel", &UIPopupCharCameraProcess::OnClickEsc);
}

void UIPopupCharCameraProcess::Reset()
{
    if (DeckPage* page = DeckPage::GetOpen())
        page->Refresh();
}

void UIPopupCharCameraProcess::OnClickEsc()
{
    UIPopupBase::OnClickEsc();
    Reset();
}

} // namespace lantern
