// A hero as large as the screen, with the story that the player may read once the hero is found.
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
    bool m_bStoryOpen = false; // also the next time
};

} // namespace lantern
