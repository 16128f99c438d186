// The way to all other screens: five lanterns along the lower edge, a menu of ten more, gifts at the side.
#pragma once

#include "core/ScreenTypes.h"
#include "ui/View.h"

namespace lantern {

class UILobbyMenu : public View
{
public:
    void Reset();
    void Refresh(); // which gifts there are today

    // One of the five main screens. Dungeons may refuse, with a message.
    static void Open(LobbyMenuKind menu);
    static PopupId GetScreen(LobbyMenuKind menu);

    // After a defeat: the lantern behind which the party can grow stronger now hops. Where auto boss has ended with it,
    // a note stays that leads there.
    void ShowUpgradeHint(bool bAutoStopped);
    void HideNote() { SetShown("AutoStopped", false); }
    bool HideSubMenu(); // false: it was not open

    void OnCreate() override;

private:
    void OnClickMenu(LobbyMenuKind menu);
    void OnClickSubMenu(LobbySubMenuKind menu);
    void ShowSubMenu();
    void OnClickNote();
};

} // namespace lantern
