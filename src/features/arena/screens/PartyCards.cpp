/*
 * Builds a card list from the stored party of another player. Show turns the entries into hero
 * objects, sorts them, fills the cards and hands the heroes to the caller. Create has to run
 * first, since it sets up the list that Show fills.
 */
#include "features/arena/screens/PartyCards.h"

#include "core/constants/Growth.h"
#include "player/PlayerData.h"
#include "player/shared/StableSort.h"
#include "tables/HeroRows.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <tuple>

namespace lantern {

namespace {

// Another player's client may have written invalid values.
std::unique_ptr<OwnedCharacter> MakeHero(const CharacterRow& row, const ArenaUserCharEntry& entry)
{
    auto hero = std::make_unique<OwnedCharacter>(Player());
    hero->Init(row.GetId(), row);
    hero->SetCostumeId(entry.GetCostumeId());
    // A negative level becomes 0, and a transcend value outside 0 to CharTranscendMax moves to the
    // nearer end.
    hero->SetLevel(std::max<std::int64_t>(0, entry.GetLevel()));
    hero->SetTranscend(std::clamp(entry.GetTranscend(), 0, GameConstants::CharTranscendMax));
    hero->GetIfrit().SetLevel(entry.GetIfritLevel());
    return hero;
}

PartyCards::Heroes MakeHeroes(const ArenaUserEntry::Team& party)
{
    PartyCards::Heroes heroes;
    // Going through the table instead of the party gives at most one hero per row: unknown ids are
    // dropped, and of duplicate entries only the first counts.
    for (const CharacterRow& row : Tables().GetCharacters())
        if (const auto entry = std::ranges::find(party, row.GetId(), &ArenaUserCharEntry::GetCharId);
            entry != party.end() && row.IsPlayer())
            heroes.push_back(MakeHero(row, *entry));
    // Rarity decides only between heroes of equal level; the higher one comes first.
    StableSort(heroes, [](const auto& one, const auto& other) {
        return std::tuple(one->GetLevel(), one->GetRarity()) > std::tuple(other->GetLevel(), other->GetRarity());
    });
    return heroes;
}

// Another player's heroes can't be opened.
void IgnoreTaps(const SceneObject& card)
{
    for (const auto& component : card.GetComponents())
        if (dynamic_cast<const PointerTarget*>(component.get()))
            component->SetEnabled(false);
}

} // namespace

void PartyCards::Create(const View& screen)
{
    m_cards.Create(screen, "MainTab1/Scroll View/Viewport/Content/UIPopupCharItem",
                   {.columns = 5, .pitch = 242, .margin = 4, .minLength = 240});
}

PartyCards::Heroes PartyCards::Show(const ArenaUserEntry::Team& party)
{
    Heroes heroes = MakeHeroes(party);
    m_cards.Fill(heroes, [](UIPopupCharItem& card, const auto& hero) {
        card.Reset(*hero);
        card.SetUnEquipChar();
        IgnoreTaps(card.GetObject());
    });
    // The move leaves the heroes at their addresses, and they live as long as the caller keeps
    // them.
    return heroes;
}

} // namespace lantern
