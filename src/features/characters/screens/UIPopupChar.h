// The heroes' screen: the party, the pets, and the rewards for a growing collection.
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
