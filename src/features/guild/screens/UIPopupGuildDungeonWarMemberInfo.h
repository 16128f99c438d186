// One of the enemy's members: the party that defends the place, and what a victory over it brings.
#pragma once

#include "engine/async/Task.h"
#include "features/characters/screens/UIPopupCharItem.h"
#include "features/guild/GuildWarOpponent.h"
#include "ui/pieces/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGuildDungeonWarMemberInfo : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(GuildWarMember defender); // with his party

private:
    void ShowParty();
    Task<> OnClickEnter();
    void Attack();

    GuildWarMember m_defender;
    RowList<UIPopupCharItem> m_cards;
};

} // namespace lantern
