/*
 * Edits the slots of a deck and keeps its main character valid. A slot holds a character id, with
 * 0 for an empty one. Place, Remove and RemoveUnknown change the slots first and then choose the
 * strongest member as main if the former one is gone. VisitDecks loads and saves several decks
 * together and drops ids that the collection doesn't know after loading.
 */
#include "player/shared/Deck.h"

#include "core/constants/Party.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/OwnedCharacter.h"

#include <algorithm>

namespace lantern {

int Deck::CountMembers() const
{
    return static_cast<int>(std::ranges::count_if(m_slots, [](int charId) { return charId > 0; }));
}

// Without the test for 0, a deck with a free slot would seem to contain character 0, and a missing
// main character would not be replaced.
bool Deck::Contains(int charId) const
{
    return charId > 0 && std::ranges::find(m_slots, charId) != m_slots.end();
}

void Deck::Reset(int leader)
{
    Clear();
    SetSlot(0, leader);
    SetMainChar(leader);
}

void Deck::ClearExceptMain()
{
    // The main character stays in its slot. If there is none, the id is 0 and all slots become
    // empty.
    std::ranges::replace_if(m_slots, [this](int charId) { return charId != m_mainChar; }, 0);
}

void Deck::Place(int slot, int charId, const CharacterCollection& characters)
{
    // Read before anything is written, for the swap: with slots 5, 8, 0, placing 8 in slot 0 gives
    // 8, 5, 0. Placing 9 there instead gives 9, 8, 0, and 5 leaves the deck. A slot out of range
    // throws here, before the deck has changed.
    const int previousChar = m_slots.at(slot);
    const auto previousSlot = std::ranges::find(m_slots, charId);
    if (previousSlot != m_slots.end())
        *previousSlot = previousChar;
    m_slots.at(slot) = charId;
    if (!Contains(m_mainChar))
        SetMainToStrongest(characters);
}

void Deck::Remove(int charId, const CharacterCollection& characters)
{
    std::ranges::replace(m_slots, charId, 0);
    if (!Contains(m_mainChar))
        SetMainToStrongest(characters);
}

// Seats the members role by role, in the order of the RoleType values, and within a role in the
// order given.
void Deck::Fill(const std::vector<const OwnedCharacter*>& members)
{
    constexpr int SecondRow = 5;
    const bool bDefended = std::ranges::find(members, RoleType::DEFENSE, &OwnedCharacter::GetRoleType) != members.end();
    Clear();
    int slot = 0;
    for (const RoleType role : EnumMembers<RoleType>())
        for (const OwnedCharacter* member : members) {
            if (member->GetRoleType() != role)
                continue;
            // With a defender in the deck, melee members start in the second row at the earliest:
            // if slot 1 is next, the first gets 5 and the second 6. Taking the maximum keeps the
            // slot from moving back onto occupied ones.
            if (role == RoleType::MELEE && bDefended)
                slot = std::max(slot, SecondRow);
            SetSlot(slot++, member->GetId());
        }
}

void Deck::SetMainToStrongest(const CharacterCollection& characters)
{
    // Stays 0 if no member has a power above 0. On equal power, the member in the lower slot wins.
    m_mainChar = 0;
    double best = 0;
    for (const int charId : m_slots) {
        const OwnedCharacter* member = charId > 0 ? characters.GetCharacter(charId) : nullptr;
        if (member && member->GetPower() > best) {
            best = member->GetPower();
            m_mainChar = charId;
        }
    }
}

void Deck::RemoveUnknown(const CharacterCollection& characters)
{
    // 0 means empty, not unknown, so a deck without a main character is left without one. The
    // slots are cleared first, so the new main is chosen from known characters.
    const auto isUnknown = [&characters](int charId) { return charId != 0 && !characters.GetCharacter(charId); };
    std::ranges::replace_if(m_slots, isUnknown, 0);
    if (isUnknown(m_mainChar))
        SetMainToStrongest(characters);
}

// One description serves loading and saving. Slots are nested as deck number, slot number, ID;
// main characters, under their own key, as deck number, ID.
void VisitDecks(DocumentFields& document, std::string_view deckKey, std::string_view mainKey, std::span<Deck> decks,
                const CharacterCollection& characters)
{
    const int count = static_cast<int>(decks.size());
    document.Map(deckKey, [&](DocumentFields& fields) {
        for (int number = 0; number < count; ++number)
            fields.Map(number, [&deck = decks[number]](DocumentFields& slots) {
                for (int slot = 0; slot < GameConstants::DeckSlotCount; ++slot)
                    slots.Map(slot, [&](DocumentFields& entry) { entry.Required("ID", deck.m_slots[slot]); });
            });
    });
    document.Map(mainKey, [&](DocumentFields& fields) {
        for (int number = 0; number < count; ++number)
            fields.Map(number,
                       [&deck = decks[number]](DocumentFields& entry) { entry.Required("ID", deck.m_mainChar); });
    });
    // Waits until both maps are read, because the check needs slots and main character together.
    // The characters must be loaded by then, or their ids would count as unknown and be cleared.
    if (document.IsLoading())
        for (Deck& deck : decks)
            deck.RemoveUnknown(characters);
}

} // namespace lantern
