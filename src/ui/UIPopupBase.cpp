#include "ui/UIPopupBase.h"

#include "ui/ObjectManager.h"

namespace lantern {

void UIPopupBase::OnClickEsc()
{
    ObjectManager::Instance().UnLoadObject(&GetObject());
}

bool UIPopupBase::KeyDownEsc()
{
    OnClickEsc();
    return true;
}

} // namespace lantern
