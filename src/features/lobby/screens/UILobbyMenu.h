// Navigation to all other screens: five main buttons along the lower edge, a menu with ten more, and gifts at the side.
#pragma once

#include "core/ScreenTypes.h"
#include "ui/View.h"

namespace lantern {

class UILobbyMenu : public View
{
public:
    void Reset();
    void Refresh(); // shows the gifts that are available today

    // Opens one of the five main screens. For dungeons a message may say why not.
    static void Open(LobbyMenuKind menu);
    static PopupId GetScreen(LobbyMenuKind menu);

    // After a defeat: the button of the screen where the party can be upgraded hops. If auto boss has stopped, a note
    // says so and leads there.
    void ShowUpgradeHint(bool bAutoStopped);
    void HideAutoStoppedNote() { SetShown("AutoStopped", false); }
    bool HideSubMenu(); // false when it wasn't open

    void OnCreate() override;

private:
    void OnClickMenu(LobbyMenuKind menu);
    void OnClickSubMenu(LobbySubMenuKind menu);
    void ShowSubMenu();
    void OnClickAutoStoppedNote();
};

} // namespace lantern
