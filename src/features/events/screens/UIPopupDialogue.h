// Somebody of the party has something to say: when a step of the guide begins, and in the story. The fight waits.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupDialogue : public UIPopupBase
{
public:
    void OnClickEsc() override;
    void OnHide() override; // the fight goes on, whoever closes it

protected:
    void Show(int text, int image);
};

class UIPopupGuide : public UIPopupDialogue
{
public:
    void Refresh() override;
};

class UIPopupStory : public UIPopupDialogue
{
public:
    void Refresh() override;
};

} // namespace lantern
