/*
 * Builds the hero list from the table and keeps the decks, the display order and the saved
 * document working on it. m_characters holds the display order itself: a sort rearranges the very
 * list that GetCharacters returns, and AutoFillDeck does so too. The deck at m_currentDeckIndex is
 * the party: automatic filling, the main hero and the member count sent to the story all refer to
 * it. Loading clamps the deck index and puts a hero into empty decks, so that the rest of the code
 * can count on a usable party.
 */
#include "features/characters/CharacterCollection.h"

#include "core/constants/Party.h"
#include "core/LogUtil.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerFields.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace lantern {

namespace {
constexpr int Leader = GameConstants::StartCharacterIds.front();
} // namespace

// The heroes have to be created before the decks are filled, because AutoFillDeck picks from the
// unlocked ones. It also leaves the new list sorted by power.
void CharacterCollection::Init()
{
    m_characters.Clear();
    for (const CharacterRow& row : Tables().GetCharacters())
        if (row.IsPlayer())
            m_characters.Add(row.GetId(), Player()).Init(row.GetId(), row);
    InitSummons();

    m_currentDeckIndex = 0;
    for (Deck& deck : m_decks)
        deck.Reset(Leader);
    AutoFillDeck();
    // AutoFillDeck ends by choosing a main hero of its own, so this has to come last for Leader to
    // be the one.
    SetDeckMain(Leader);
}

OwnedCharacter* CharacterCollection::GetCharacter(int id) const
{
    OwnedCharacter* character = m_characters.Find(id);
    if (!character)
        LogUtil::Log("찾는 캐릭터 ID 가 없음: {}", id);
    return character;
}

std::vector<SummonedCard*> CharacterCollection::GetCards() const
{
    return {m_characters.begin(), m_characters.end()};
}

void CharacterCollection::ReportSummons(int count)
{
    Player().Quests().AddQuestProgress(QuestProgressKind::CHAR_SUMMON, count);
    Player().Guide().AddProgress(GuideProgressType::CHAR_SUMMON, count);
    Player().GuideMission().AddGuideProgress(MissionProgressType::CHAR_SUMMON, count);
}

bool CharacterCollection::HasCollectionReward(CollectionKind kind) const
{
    return std::ranges::any_of(
        m_characters, [kind](const OwnedCharacter* character) { return character->HasCollectionReward(kind); });
}

bool CharacterCollection::HasAnyCollectionReward() const
{
    return std::ranges::any_of(m_characters, &OwnedCharacter::HasAnyCollectionReward);
}

int CharacterCollection::ReceiveAllCollections()
{
    int crystals = 0;
    // GetReachedSteps is a count, while ReceiveCollection takes the index of the last step, hence
    // the minus one. Four reached steps give index 3; none give -1, for which nothing is paid.
    for (OwnedCharacter* character : m_characters)
        for (const CollectionKind kind : EnumMembers<CollectionKind>())
            crystals += character->ReceiveCollection(kind, character->GetReachedSteps(kind) - 1);
    return crystals;
}

// A tenth of the summed stat of the unlocked heroes, rounded to a whole number: 1200 and 37 add up
// to 1237 and give 124.
double CharacterCollection::GetCollectionStatBonus(StatType type) const
{
    // Relies on the order of StatType: types after HP_RECOVER get no bonus.
    if (type > StatType::HP_RECOVER)
        return 0;
    double sum = 0;
    for (const OwnedCharacter* character : m_characters)
        if (!character->IsLocked())
            sum += character->GetStat(type);
    return std::round(sum * 0.1);
}

// Pairs compare their first part first, and true ranks above false, so an unlocked hero of the
// lowest rarity still precedes a locked one of the highest.
void CharacterCollection::SortByRarity()
{
    m_characters.Sort([](const OwnedCharacter& one, const OwnedCharacter& other) {
        return std::pair(!one.IsLocked(), one.GetRarity()) > std::pair(!other.IsLocked(), other.GetRarity());
    });
}

// The order within the tuple is the priority: the level only decides between heroes that agree in
// deck, lock and rarity. Selecting another deck doesn't sort again, so the caller has to.
void CharacterCollection::SortForList()
{
    const auto rank = [](const OwnedCharacter& character) {
        return std::tuple(character.IsInDeck(), !character.IsLocked(), character.GetRarity(), character.GetLevel(),
                          character.GetTranscend());
    };
    m_characters.Sort(
        [&rank](const OwnedCharacter& one, const OwnedCharacter& other) { return rank(one) > rank(other); });
}

void CharacterCollection::SortByPower()
{
    m_characters.Sort([](const OwnedCharacter& one, const OwnedCharacter& other) {
        return std::pair(!one.IsLocked(), one.GetPower()) > std::pair(!other.IsLocked(), other.GetPower());
    });
}

std::int64_t CharacterCollection::GetHighestLevel() const
{
    std::int64_t highest = 0;
    for (const OwnedCharacter* hero : m_characters)
        highest = std::max(highest, hero->GetLevel());
    return highest;
}

// The index must be that of an existing deck, since at() throws for others when the party is
// counted.
void CharacterCollection::SetCurrentDeckIndex(int index)
{
    m_currentDeckIndex = index;
    ReportParty();
}

void CharacterCollection::ReportParty()
{
    if (!Player().Story().IsCurrentComplete()) // a smaller party doesn't undo it
        Player().Story().AddProgress(StoryProgressType::EQUIP_CHAR, CountDeckMembers());
}

// Five slots, plus one for each unlock stage that the best stage has reached: two such stages give
// a limit of 7.
int CharacterCollection::GetDeckSlotLimit() const
{
    const std::int64_t best = Player().Profile().GetStageBest();
    return 5 + static_cast<int>(
                   std::ranges::count_if(GameConstants::SlotUnlockStages, [best](int stage) { return best >= stage; }));
}

int CharacterCollection::SetDeckMain(int charId)
{
    SetDeckMain(m_currentDeckIndex, charId);
    return charId;
}

// Goes from the strongest hero to the weakest, so the slot limit cuts off the weakest. The display
// order stays sorted by power afterwards.
void CharacterCollection::AutoFillDeck()
{
    SortByPower();
    std::vector<const OwnedCharacter*> members;
    for (const OwnedCharacter* character : m_characters)
        if (!character->IsLocked() && static_cast<int>(members.size()) < GetDeckSlotLimit())
            members.push_back(character);
    GetDeck(m_currentDeckIndex).Fill(members);
    SetDeckMainToStrongest();
}

// The save isn't awaited, so the end of this task doesn't mean that the new party has been stored.
Task<> CharacterCollection::ApplyDeckChangeAsync()
{
    Host().RespawnTeam();
    Host().SaveInBackground();
    co_return;
}

void CharacterCollection::VisitDeckIndex(DocumentFields& fields)
{
    // With ten decks a stored 12 becomes 9, which keeps at() in GetCurrentDeck from throwing after
    // a load.
    fields.Required(PlayerField::DeckIndex, m_currentDeckIndex, [this](int index) {
        // A newer version may have more decks.
        m_currentDeckIndex = std::clamp(index, 0, static_cast<int>(m_decks.size()) - 1);
    });
}

void CharacterCollection::VisitFields(DocumentFields& document)
{
    document.Each(PlayerField::Heroes, m_characters);
    VisitDecks(document, PlayerField::Decks, "CharDeckMain", m_decks, *this);
    // Has to follow the reading of the decks, as only then is it known which of them are empty.
    if (document.IsLoading())
        for (Deck& deck : m_decks)
            if (deck.CountMembers() == 0) // the party needs a hero
                deck.Reset(Leader);
    document.Map("CharData", [this](DocumentFields& fields) { VisitSummons(fields); });
}

} // namespace lantern
