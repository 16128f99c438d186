// Decks of a battle with several rounds, one for each round: of the global arena and of the boss raid.
#pragma once

#include "core/constants/Party.h"
#include "player/PlayerRecord.h"
#include "player/shared/Deck.h"

#include <array>
#include <string>

namespace lantern {

class CharDeck : public PlayerRecord
{
public:
    // The player's document holds the decks under `documentKey`, and their leaders under `documentKey` + "Main".
    CharDeck(PlayerData& player, std::string documentKey) : PlayerRecord(player), m_documentKey(std::move(documentKey))
    {
    }

    void Init();

    Deck& GetDeck(int deck) { return m_decks.at(deck); }
    const Deck& GetDeck(int deck) const { return m_decks.at(deck); }
    int CountFilledSlots(int deck) const { return GetDeck(deck).CountMembers(); }
    bool IsFull(int deck) const { return CountFilledSlots(deck) >= GameConstants::DeckMemberLimit; }
    bool AreAllDecksFilled() const;
    int FindDeckOf(int charId) const; // a hero can be in one deck only; -1 for none
    bool IsInDeck(int deck, int charId) const { return GetDeck(deck).Contains(charId); }
    int GetMainChar(int deck) const { return GetDeck(deck).GetMainChar(); }
    int SetMainChar(int deck, int charId);
    void SetMainToStrongest(int deck);
    void ClearAllButMain(int deck) { GetDeck(deck).ClearExceptMain(); }

    // Sorts the list of heroes for editing this deck: its members, free heroes, members of other decks, locked heroes.
    void SortCharactersByPower(int deck);
    // Fills the deck with the strongest heroes that are in no other deck.
    void AutoFill(int deck);

    void VisitFields(DocumentFields& document);

private:
    const std::string m_documentKey;
    std::array<Deck, GameConstants::ArenaDeckCount> m_decks;
};

} // namespace lantern
