// A party's formation: who stands on which of its places, and who leads it.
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
    using Slots = std::array<int, GameConstants::DeckSlotCount>; // hero on each place, 0 for nobody

    const Slots& GetSlots() const { return m_slots; }
    void SetSlot(int slot, int charId) { m_slots.at(slot) = charId; }
    int GetMainChar() const { return m_mainChar; }
    void SetMainChar(int charId) { m_mainChar = charId; }

    int CountMembers() const;
    bool Contains(int charId) const;
    void Clear() { m_slots.fill(0); }
    void ClearExceptMain();

    // A member changes places with whoever stands there; anybody else takes that place. Whoever leads and leaves has a
    // successor.
    void Place(int slot, int charId, const CharacterCollection& characters);
    void Remove(int charId, const CharacterCollection& characters);

    // Places the heroes by role, defenders first, each role in the given order. Fighters stand behind defenders.
    void Fill(const std::vector<const OwnedCharacter*>& members);
    // The strongest member leads; nobody when there is none.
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
