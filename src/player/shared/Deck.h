// A party's formation: the hero in each slot, and the leader.
#pragma once

#include "core/constants/Party.h"
#include "player/shared/DocumentFields.h"

#include <array>
#include <span>
#include <string_view>
#include <vector>

namespace lantern {

class CharacterCollection;
class OwnedCharacter;

class Deck
{
public:
    using Slots = std::array<int, GameConstants::DeckSlotCount>; // hero on each place; 0: none

    const Slots& GetSlots() const { return m_slots; }
    void SetSlot(int slot, int charId) { m_slots.at(slot) = charId; }
    int GetMainChar() const { return m_mainChar; }
    void SetMainChar(int charId) { m_mainChar = charId; }

    int CountMembers() const;
    bool Contains(int charId) const;
    void Clear() { m_slots.fill(0); }
    void ClearExceptMain();

    // A member swaps places with the hero in the slot; any other hero replaces that one. When the leader is replaced,
    // the strongest member leads.
    void Place(int slot, int charId, const CharacterCollection& characters);
    void Remove(int charId, const CharacterCollection& characters);

    // Places the heroes by role, defenders first, each role in the given order. Fighters stand behind defenders.
    void Fill(const std::vector<const OwnedCharacter*>& members);
    // The main hero is 0 when the deck is empty.
    void SetMainToStrongest(const CharacterCollection& characters);

    friend void VisitDecks(DocumentFields& document, std::string_view deckKey, std::string_view mainKey,
                           std::span<Deck> decks);

private:
    Slots m_slots{};
    int m_mainChar = 0;
};

// Decks by number: their places under one key of the document, their leaders under another.
void VisitDecks(DocumentFields& document, std::string_view deckKey, std::string_view mainKey, std::span<Deck> decks);

} // namespace lantern
