// A defender in the guild war: party, reward, and the button to attack.
#pragma once

#include "engine/async/Task.h"
#include "features/arena/screens/PartyCards.h"
#include "features/guild/GuildWarOpponent.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGuildDungeonWarMemberInfo : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(GuildWarMember defender); // with the party loaded

private:
    Task<> OnClickEnter();
    void Attack();
    void LeaveEndedWar(); // the day has changed
    void ReloadMap();

    GuildWarMember m_defender;
    PartyCards m_cards;
};

} // namespace lantern
