// The three teams for the global arena, or those for the boss raid.
#pragma once

#include "core/FeatureTypes.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

#include <string>

namespace lantern {

class TeamPage;

class UIPopupCharArenaGlobal : public UIPopupBase
{
public:
    static std::string GetTeamName(int team); // "Team #1" for 0

    void OnCreate() override;
    void Reset(DeckKind kind);
    void Reset() { Reset(DeckKind::ARENA_GLOBAL); }
    void Refresh() override;
    void OnClickEsc() override;

    void SwapTeams(int one, int other);

private:
    void ShowFrame();
    void OnClickChange();

    TabBar m_tabs;
    TeamPage* m_page = nullptr;
    DeckKind m_eKind = DeckKind::ARENA_GLOBAL;
};

} // namespace lantern
