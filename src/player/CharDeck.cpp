#include "player/CharDeck.h"

#include "core/constants/Party.h"
#include "features/characters/CharacterCollection.h"
#include "player/PlayerData.h"

#include <algorithm>
#include <unordered_map>

namespace lantern {

void CharDeck::Init()
{
    for (std::size_t number = 0; number < m_decks.size(); ++number)
        m_decks[number].Reset(GameConstants::StartCharacterIds[number]);
}

bool CharDeck::AreAllDecksFilled() const
{
    return std::ranges::all_of(m_decks,
                               [](const Deck& deck) { return deck.CountMembers() >= GameConstants::DeckMemberLimit; });
}

int CharDeck::FindDeckOf(int charId) const
{
    const auto found = std::ranges::find_if(m_decks, [charId](const Deck& deck) { return deck.Contains(charId); });
    return found != m_decks.end() ? static_cast<int>(found - m_decks.begin()) : -1;
}

int CharDeck::SetMainChar(int deck, int charId)
{
    GetDeck(deck).SetMainChar(charId);
    return charId;
}

void CharDeck::SetMainToStrongest(int deck)
{
    GetDeck(deck).SetMainToStrongest(Player().Characters());
}

void CharDeck::SortCharactersByPower(int deck)
{
    CharacterCollection& characters = Player().Characters();
    std::unordered_map<int, double> weights;
    for (const OwnedCharacter* character : characters.GetCharacters()) {
        double weight = character->GetRarity() * 1e4 + character->GetTranscend() * 100 + character->GetLevel();
        if (character->IsLocked())
            weight -= 1e8;
        const int other = FindDeckOf(character->GetId());
        if (other == deck)
            weight += 1e7;
        else if (other >= 0)
            weight -= other * 1e7 + 1e7;
        weights[character->GetId()] = weight;
    }
    characters.Sort([&weights](const OwnedCharacter& one, const OwnedCharacter& other) {
        return weights[one.GetId()] > weights[other.GetId()];
    });
}

void CharDeck::AutoFill(int deck)
{
    GetDeck(deck).Clear();
    SortCharactersByPower(deck);
    std::vector<const OwnedCharacter*> members;
    for (const OwnedCharacter* character : Player().Characters().GetCharacters())
        if (!character->IsLocked() && FindDeckOf(character->GetId()) < 0 &&
            static_cast<int>(members.size()) < GameConstants::DeckMemberLimit)
            members.push_back(character);
    GetDeck(deck).Fill(members);
    SetMainToStrongest(deck);
}

void CharDeck::VisitFields(DocumentFields& document)
{
    VisitDecks(document, m_documentKey, m_documentKey + "Main", m_decks, Player().Characters());
}

} // namespace lantern
