// All heroes, owned or locked, and the ten decks, of which the selected one is the party.
#pragma once

#include "core/constants/Party.h"
#include "features/characters/OwnedCharacter.h"
#include "player/shared/Deck.h"
#include "player/shared/RecordList.h"
#include "player/shared/SummonCollection.h"

#include <array>
#include <cstdint>
#include <vector>

namespace lantern {

class CharacterCollection final : public SummonCollection
{
public:
    explicit CharacterCollection(PlayerData& player) : SummonCollection(player, SummonType::CHAR) {}

    void Init();

    OwnedCharacter* GetCharacter(int id) const; // null, with a log message, for an unknown id
    const RecordList<OwnedCharacter>& GetCharacters() const { return m_characters; } // in display order
    int GetNeighbourCharacter(int id, int offset) const { return GetNeighbour(id, offset); }

    std::int64_t GetHighestLevel() const;

    bool HasCollectionReward(CollectionKind kind) const;
    bool HasAnyCollectionReward() const;
    int ReceiveAllCollections(); // of all heroes, in crystals
    // Bonus of all owned heroes to every hero in the party.
    double GetCollectionStatBonus(StatType type) const;

    // --- display order (stable sorting) ---

    void SortByRarity(); // owned ones first
    void SortByPower();  // owned ones first
    void SortForList();  // the current deck first, then owned ones, by rarity, level and ascension
    template <class Before>
    void Sort(Before before)
    {
        m_characters.Sort(before);
    }

    // --- decks ---

    int GetCurrentDeckIndex() const { return m_currentDeckIndex; }
    void SetCurrentDeckIndex(int index);
    void ReportParty(); // to the story, after heroes have joined the current deck
    Deck& GetDeck(int index) { return m_decks.at(index); }
    const Deck& GetCurrentDeck() const { return m_decks.at(m_currentDeckIndex); }
    int CountDeckMembers() const { return GetCurrentDeck().CountMembers(); }
    int GetDeckSlotLimit() const; // maximum of members, by the best stage
    int GetDeckMain() const { return GetCurrentDeck().GetMainChar(); }
    int SetDeckMain(int charId);
    void SetDeckMain(int deck, int charId) { GetDeck(deck).SetMainChar(charId); }
    void SetDeckSlot(int deck, int slot, int charId) { GetDeck(deck).SetSlot(slot, charId); }
    void SetDeckMainToStrongest() { GetDeck(m_currentDeckIndex).SetMainToStrongest(*this); }
    void ClearDeckExceptMain() { GetDeck(m_currentDeckIndex).ClearExceptMain(); }
    void AutoFillDeck();
    Task<> ApplyDeckChangeAsync(); // respawns the party, and saves in the background

    void VisitFields(DocumentFields& document);
    void VisitDeckIndex(DocumentFields& fields);

    SummonedCard* FindCard(int id) const override { return GetCharacter(id); }

protected:
    std::vector<SummonedCard*> GetCards() const override;
    void ReportSummons(int count) override;

private:
    RecordList<OwnedCharacter> m_characters;
    std::array<Deck, GameConstants::CharDeckCount> m_decks;
    int m_currentDeckIndex = 0;
};

} // namespace lantern
