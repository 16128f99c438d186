// Either side of a duel in the lobby: name, tier, and the health bar of the whole party.
#pragma once

#include "core/BattleTypes.h"
#include "ui/View.h"

namespace lantern {

class UILobbyArenaPlayer : public View
{
public:
    void Reset(TeamSide side);

    void OnCreate() override;
    void OnUpdate() override;

private:
    TeamSide m_eSide = TeamSide::NONE;
    Image* m_hp = nullptr;
    Image* m_shield = nullptr;
};

} // namespace lantern
