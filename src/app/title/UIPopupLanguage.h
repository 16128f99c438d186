// Language selection. Changing the language restarts the game.
#pragma once

#include "core/AppTypes.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupLanguage : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();

private:
    void OnClickLanguage(LanguageType language);
};

} // namespace lantern
