#include "features/summon/screens/UIPopupSummonRewardConfirm.h"

#include "features/summon/screens/UIPopupSummonItem.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"

namespace lantern {

LANTERN_SCREEN(UIPopupSummonRewardConfirm);

void UIPopupSummonRewardConfirm::OnCreate()
{
    Bind("BtnOK", &UIPopupSummonRewardConfirm::OnClickEsc);
}

void UIPopupSummonRewardConfirm::Reset(std::string title, GoodsType kind, int id, int count) const
{
    SetText("Title/TextName", std::move(title));
    Find("UIPopupSummonItem").GetOrAddComponent<UIPopupSummonItem>().Reset(kind, id, count, false);
    SoundService::Instance().PlaySound(SoundId::UI_BOX_OPEN);
}

} // namespace lantern
