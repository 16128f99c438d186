// Dialogue at some steps of the tutorial and the story. Pauses the battle.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupDialogue : public UIPopupBase
{
public:
    void OnClickEsc() override;
    void OnHide() override; // resumes the battle, however the screen is closed

protected:
    void Show(int text, int image);
};

class UIPopupGuide : public UIPopupDialogue
{
public:
    void Reset();
};

class UIPopupStory : public UIPopupDialogue
{
public:
    void Reset();
};

} // namespace lantern
