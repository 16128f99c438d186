// A line of dialogue by one of the party, at steps of the guide and of the story. The fight is paused meanwhile.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupDialogue : public UIPopupBase
{
public:
    void OnClickEsc() override;
    void OnHide() override; // resumes the fight, however it closes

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
