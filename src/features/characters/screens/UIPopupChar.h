// The hero screen, with pages for the party, the pets and the collection rewards.
#pragma once

#include "ui/shared/TabbedScreen.h"

namespace lantern {

class UIPopupChar : public TabbedScreen
{
public:
    void OnCreate() override;
    void Reset();
    void OnClickEsc() override;

protected:
    void ShowFrame(int page) override;
};

} // namespace lantern
