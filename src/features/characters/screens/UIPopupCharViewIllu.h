// A hero in full screen, with its story, which is locked until the player owns the hero.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class OwnedCharacter;

class UIPopupCharViewIllu : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();

private:
    void Show(OwnedCharacter& hero);
    void MoveChar(int direction);
    void OnClickStory();
    void RefreshStory();

    OwnedCharacter* m_hero = nullptr;
    bool m_bStoryOpen = false; // kept when the screen is opened again
};

} // namespace lantern
