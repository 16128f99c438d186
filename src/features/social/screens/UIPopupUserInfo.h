// Another player's profile: stage, guild and party.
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
    void Reset(const Document& user, ServerType server); // `user`: the public fields of the player's document

private:
    void ShowProfile(const Document& data, ServerType server);
    void ShowParty(const ArenaUserEntry::Team& party);

    UIPopupProfileItem* m_profile = nullptr;
    PartyModels m_models;
    PartyCards m_cards;
};

// `server`: NONE for the player's own one. Does nothing if that player doesn't exist.
Task<> ShowPopupUserInfo(std::string userId, ServerType server);

} // namespace lantern
