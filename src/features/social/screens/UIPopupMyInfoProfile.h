// Picks the hero for the player's profile picture.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class OwnedCharacter;
class UIPopupProfileItem;

class UIPopupMyInfoProfileItem : public View
{
public:
    void Reset(const OwnedCharacter& hero, bool bChosen);
};

class UIPopupMyInfoProfile : public UIPopupBase
{
public:
    void Reset(); // begins with the current picture

    void OnCreate() override;

private:
    void Choose(int charId, int costumeId, ListScroll scroll);
    Task<> OnClickOK();

    UIPopupProfileItem* m_profile = nullptr;
    RowList<UIPopupMyInfoProfileItem> m_heroes;
    int m_charId = 0;
    int m_costumeId = 0;
};

} // namespace lantern
