// A deck: the heroes of a party by formation slot, and their leader.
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
    using Slots = std::array<int, GameConstants::DeckSlotCount>; // hero in each slot; 0: none

    const Slots& GetSlots() const { return m_slots; }
    void SetSlot(int slot, int charId) { m_slots.at(slot) = charId; }
    int GetMainChar() const { return m_mainChar; }
    void SetMainChar(int charId) { m_mainChar = charId; }

    int CountMembers() const;
    bool Contains(int charId) const;
    void Clear() { m_slots.fill(0); }
    void Reset(int leader); // who is then the only member
    void ClearExceptMain();

    // Puts a hero into the slot. A member swaps slots with the previous hero, any other hero replaces that one. If the
    // leader is replaced, the strongest member becomes leader.
    void Place(int slot, int charId, const CharacterCollection& characters);
    void Remove(int charId, const CharacterCollection& characters);

    // Assigns slots by role, defenders first, and within a role in the given order. Melee heroes stand behind
    // defenders.
    void Fill(const std::vector<const OwnedCharacter*>& members);
    // Sets 0 for an empty deck.
    void SetMainToStrongest(const CharacterCollection& characters);

    friend void VisitDecks(DocumentFields& document, std::string_view deckKey, std::string_view mainKey,
                           std::span<Deck> decks, const CharacterCollection& characters);

private:
    // Heroes that the tables lack: a newer version of the game may have saved the deck.
    void RemoveUnknown(const CharacterCollection& characters);

    Slots m_slots{};
    int m_mainChar = 0;
};

// Serializes decks by number, their slots under one key of the document and their leaders under another.
void VisitDecks(DocumentFields& document, std::string_view deckKey, std::string_view mainKey, std::span<Deck> decks,
                const CharacterCollection& characters);

} // namespace lantern
