// Another player: how far on the road, in which guild, and with which party.
//
//     ShowPopupUserInfo(entry.GetUserId(), entry.GetServerType()).Forget(); // a tap on a player's name
#pragma once

#include "core/AppTypes.h"
#include "engine/async/Task.h"
#include "engine/documents/Document.h"
#include "features/arena/screens/PartyCards.h"
#include "features/characters/screens/PartyModels.h"
#include "ui/UIPopupBase.h"

#include <string>

namespace lantern {

class UIPopupProfileItem;

class UIPopupUserInfo : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(const Document& user, ServerType server); // as much of the player's document as others may see

private:
    void ShowProfile(const Document& data, ServerType server);
    void ShowParty(const ArenaUserEntry::Team& party);

    UIPopupProfileItem* m_profile = nullptr;
    PartyModels m_models;
    PartyCards m_cards;
};

// Server NONE is the own one. Nothing opens when there is no such player.
Task<> ShowPopupUserInfo(std::string userId, ServerType server);

} // namespace lantern
