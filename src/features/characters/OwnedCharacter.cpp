/*
 * Computes a hero's stats, prices and appearance and carries out the upgrades paid with goods.
 * Much depends on m_transcend: it raises the main stats, opens potential slots, caps weapon levels
 * and counts as collection progress. Weapon, fame and potential are for the top rarity; other
 * heroes have an empty slot list and are refused the purchases. Weapon and fame upgrades hand
 * limit, price and spent amount to Buy and change the hero only on Done, while a potential reroll
 * is charged inside the host's draw. Init sizes the slot list that VisitFields later fills.
 */
#include "features/characters/OwnedCharacter.h"

#include "core/constants/Battle.h"
#include "core/constants/Growth.h"
#include "core/constants/Party.h"
#include "core/GoodsTypes.h"
#include "core/Random.h"
#include "core/StatBlock.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/events/GuideProgress.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/shared/CardPrices.h"
#include "player/shared/Growth.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

// m_row caches the table row of the option, so the two must change together. NONE has no row,
// which makes GetValue return 0.
void CharPotentialSlot::SetOption(PotentialType option)
{
    m_eOption = option;
    m_row = option != PotentialType::NONE ? &Tables().GetPotentialRow(option) : nullptr;
}

// The grade is the index into the row's values; a grade past their end gives 0 instead of reading
// beyond the list.
float CharPotentialSlot::GetValue() const
{
    return m_row && m_grade < static_cast<int>(m_row->GetValues().size()) ? m_row->GetValues()[m_grade] : 0;
}

void CharPotentialSlot::VisitFields(DocumentFields& fields)
{
    // Loading goes through SetOption, because storing the option alone would leave m_row pointing
    // to the row of the previous one.
    fields.Required("PotentialType", m_eOption, [this](PotentialType option) { SetOption(option); });
    fields.Required("Rarity", m_grade);
    fields.Required("Lock", m_bLocked);
}

void OwnedCharacter::Init(int id, const CharacterRow& row)
{
    // Set first, because GetRarity reads it and the number of slots below depends on the rarity.
    m_row = &row;
    InitCard(id);
    m_costumeId = 0;
    m_levelCollectionIndex = 0;
    m_transcendCollection = 0;
    if (std::ranges::find(GameConstants::StartCharacterIds, id) != GameConstants::StartCharacterIds.end()) {
        SetLocked(false);
        SetLevel(1);
    }

    m_usedArenaStone = 0;
    // Heroes below the top rarity get no slots at all. The methods for potentials rely on this:
    // they find nothing to sum, and a reroll ends with NothingToDo.
    m_potentials.assign(IsTopRarity() ? GameConstants::PotentialSlotCount : 0, {});
    m_usedTowerStone = 0;
    m_weapons = {};
    m_usedFameStone = 0;
    m_fame.Init();
}

int OwnedCharacter::GetRarity() const
{
    return m_row->GetRarity();
}

RoleType OwnedCharacter::GetRoleType() const
{
    return m_row->GetRoleType();
}

// The two growths build on each other: the table value grows by level first, and that result grows
// by ascension. Level 1 counts as no step. With ignoredAscensions at 1, a hero at ascension 3 gets
// the stats of ascension 2, for comparing before and after. The critical, hit and dodge stats are
// the same at any level.
double OwnedCharacter::GetStat(StatType type, int ignoredAscensions) const
{
    constexpr double LevelGrowth = 0.06f; // single precision, as all growth of heroes
    constexpr double TranscendGrowth = 0.3f;
    switch (type) {
    case StatType::ATTACK:
    case StatType::DEFENSE:
    case StatType::HP:
    case StatType::HP_RECOVER:
        return Grow(Grow(m_row->GetStat(type), LevelGrowth, m_level - 1), TranscendGrowth,
                    m_transcend - ignoredAscensions);
    case StatType::CRI_RATE:
        return GameConstants::BaseCriRate;
    case StatType::CRI_DMG:
        return GameConstants::BaseCriDmg;
    case StatType::HIT:
        return GameConstants::BaseHit;
    case StatType::DODGE:
        return GameConstants::BaseDodge;
    default:
        return 0;
    }
}

double OwnedCharacter::GetPower() const
{
    StatBlock stats{}; // the other ones are the same for all heroes
    for (const StatType type : {StatType::ATTACK, StatType::DEFENSE, StatType::HP, StatType::HP_RECOVER})
        stats[type] = GetStat(type);
    return CalcPower(stats, GetRoleType());
}

// Looks at the selected deck alone; a hero who is only in another deck counts as absent.
bool OwnedCharacter::IsInDeck() const
{
    return Player().Characters().GetCurrentDeck().Contains(m_id);
}

// --- appearance ---

const CostumeRow* OwnedCharacter::FindCostumeRow() const
{
    // An ID of 0 means that no costume is worn. The null result then makes the model and icon
    // names fall back to the hero's own row.
    const CostumeData* costume = m_costumeId > 0 ? Player().Costumes().FindCostume(m_id, m_costumeId) : nullptr;
    return costume ? &costume->GetRow() : nullptr;
}

std::string OwnedCharacter::GetModelName() const
{
    const CostumeRow* costume = FindCostumeRow();
    return costume ? costume->GetModelName() : m_row->GetModelName();
}

std::string OwnedCharacter::GetIconName() const
{
    const CostumeRow* costume = FindCostumeRow();
    return costume ? costume->GetIconName() : m_row->GetIconName();
}

std::string OwnedCharacter::GetRarityIconName() const
{
    return m_row->GetRarityIconName();
}

// --- levels ---

double OwnedCharacter::CalcLevelPrice() const
{
    const auto level = static_cast<double>(m_level);
    const double power = level * level * level * level * level;
    // Both max() factors stay at 1 on lower levels; the first starts to raise the price at level
    // 51, the second at level 70. Level 10 at rarity 0 costs 100000 * 10 + 500 = 1000500. At level
    // 70 the two factors are 11 and 1.4 and multiply the price by 15.4.
    return power * 10 * std::max(1.0, (m_level - 48) * 0.5) * std::max(1.0, (m_level - 68) * 0.7) * (GetRarity() + 1) +
           500;
}

GoodsType OwnedCharacter::GetLevelGoods() const
{
    return GoodsType::EXP;
}

std::int64_t OwnedCharacter::GetLevelUpCardCost() const
{
    static constexpr CardPrices Prices = {{{1000, 1500, 2250, 3400, 5000},
                                           {850, 1250, 1900, 2850, 4250},
                                           {750, 1150, 1750, 2500, 3750},
                                           {250, 380, 550, 850, 1250},
                                           {0, 0, 0, 5, 8}}};
    return GetCardPrice(Prices, GetRarity(), m_level);
}

// The first factor only takes effect from 4 on. At rarity 0 the first breakthrough costs 100000 *
// 0.2 = 20000, and with m_breakThrough at 4 it's 1.4 * 500000 * 0.2 = 140000.
double OwnedCharacter::CalcBreakThroughPrice() const
{
    return std::max(1.0, (m_breakThrough - 2) * 0.7) * (m_breakThrough * 100000 + 100000) * ((GetRarity() + 1) * 0.2);
}

// Resetting is free for heroes below the top rarity.
double OwnedCharacter::GetLevelResetCost() const
{
    return IsTopRarity() ? SummonedCard::GetLevelResetCost() : 0;
}

// Other heroes need all ascensions for their very first breakthrough.
int OwnedCharacter::GetTranscendForBreakThrough() const
{
    // Heroes of the top rarity have six breakthroughs before they need all ascensions.
    return IsTopRarity() && m_breakThrough <= 5 ? 0 : GameConstants::CharTranscendMax;
}

// The quest counts single level-ups, while the guide is given the highest level of all heroes. The
// new level must therefore be set before this is called.
void OwnedCharacter::OnLevelUp()
{
    Player().Quests().AddQuestProgress(QuestProgressKind::CHAR_LEVELUP, 1);
    Player().Guide().AddProgress(GuideProgressType::CHAR_LEVELUP, Player().Characters().GetHighestLevel());
}

void OwnedCharacter::OnBreakThrough()
{
    Player().Story().AddProgress(StoryProgressType::BREAKTHROUGH_CHAR, 1);
}

void OwnedCharacter::OnTranscend()
{
    Player().Guide().AddProgress(GuideProgressType::CHAR_TRANSCEND, 1);
}

// --- collection page ---

int OwnedCharacter::GetCollectionReward(CollectionKind kind, int step) const
{
    // Steps count from 0. Step 2 pays 300 crystals to the top rarity for either kind; other heroes
    // get 150 for ascension and a flat 100 for levels.
    switch (kind) {
    case CollectionKind::TRANSCEND:
        return (step + 1) * (IsTopRarity() ? 100 : 50);
    case CollectionKind::LEVEL:
        return IsTopRarity() ? step * 100 + 100 : 100;
    default:
        return 0;
    }
}

int OwnedCharacter::CountCollectionSteps(CollectionKind kind)
{
    constexpr int LevelSteps = 9;
    return kind == CollectionKind::LEVEL ? LevelSteps : GameConstants::CharTranscendMax;
}

// The division drops the remainder, so a level step counts only once all of its levels are
// reached.
int OwnedCharacter::GetReachedSteps(CollectionKind kind) const
{
    return kind == CollectionKind::LEVEL ? static_cast<int>(m_level / LevelsPerReward) : m_transcend;
}

int OwnedCharacter::GetReceivedSteps(CollectionKind kind) const
{
    return kind == CollectionKind::LEVEL ? m_levelCollectionIndex : m_transcendCollection;
}

// The received count is also the index of the next step to pay, so a reward is waiting as long as
// it's below the reached count.
bool OwnedCharacter::HasCollectionReward(CollectionKind kind) const
{
    return GetReceivedSteps(kind) < GetReachedSteps(kind);
}

// Pays all open steps up to and including lastStep. If lastStep isn't reached yet, nothing is
// paid, not even for earlier steps. A top rarity hero at ascension 4 with one step received gets
// 200 + 300 + 400 = 900 for lastStep 3. The crystals are only returned, not credited here.
int OwnedCharacter::ReceiveCollection(CollectionKind kind, int lastStep)
{
    // A reference, so that the loop advances the saved counter itself and a repeated call pays 0.
    int& received = kind == CollectionKind::LEVEL ? m_levelCollectionIndex : m_transcendCollection;
    int crystals = 0;
    if (lastStep < GetReachedSteps(kind))
        for (; received <= lastStep; ++received)
            crystals += GetCollectionReward(kind, received);
    return crystals;
}

bool OwnedCharacter::HasAnyCollectionReward() const
{
    return HasCollectionReward(CollectionKind::LEVEL) || HasCollectionReward(CollectionKind::TRANSCEND);
}

// --- weapon ---

double OwnedCharacter::GetWeaponLevelUpCost(WeaponStatType type) const
{
    // The price rises by 1000 per level for the top rarity: 1000 at level 0, 4000 at level 3.
    return IsTopRarity() ? (m_weapons[type].GetLevel() + 1) * 1000 : 1000;
}

// Level 3 with one extra level gives 20 for DAMAGE_UP and 40 for the other types. The extra level
// serves to show the next value without buying it.
double OwnedCharacter::GetWeaponStat(WeaponStatType type, int extraLevels) const
{
    if (!IsTopRarity())
        return 0;
    return (m_weapons[type].GetLevel() + extraLevels) * (type == WeaponStatType::DAMAGE_UP ? 5 : 10);
}

// Each weapon stat can go as high as the hero's ascension: at ascension 3 all of them stop at
// level 3, and without ascensions none can be raised.
UpgradeResult OwnedCharacter::LevelUpWeapon(WeaponStatType type)
{
    CharWeaponStat& weapon = m_weapons[type];
    const UpgradeResult result = Buy(!IsTopRarity() || weapon.GetLevel() >= m_transcend, GoodsType::TOWER_STONE,
                                     GetWeaponLevelUpCost(type), m_usedTowerStone);
    if (result != UpgradeResult::Done)
        return result;
    weapon.SetLevel(weapon.GetLevel() + 1);
    OnUpgraded();
    return result;
}

// --- fame ---

UpgradeResult OwnedCharacter::LevelUpFame()
{
    // The price depends on the fame level, so it has to be worked out before SetLevel below. The
    // maximum comes from m_fame, which knows the hero through its owner reference.
    const UpgradeResult result = Buy(!IsTopRarity() || m_fame.GetLevel() >= m_fame.GetMaxLevel(),
                                     GoodsType::ARENA_GLOBAL_STONE, m_fame.GetLevelUpCost(), m_usedFameStone);
    if (result != UpgradeResult::Done)
        return result;
    m_fame.SetLevel(m_fame.GetLevel() + 1);
    Player().Story().AddProgress(StoryProgressType::FAME_LEVELUP, 1);
    OnUpgraded();
    return result;
}

// --- potential ---

std::span<const CharPotentialSlot> OwnedCharacter::GetOpenPotentials() const
{
    // Each ascension opens one more slot, from the front: ascension 2 gives the first two. The
    // inner max() matters because a negative number would turn into a huge unsigned one and open
    // all slots.
    return std::span(m_potentials).first(std::min<std::size_t>(std::max(m_transcend, 0), m_potentials.size()));
}

// Slots with the same option add up. Slots that aren't open yet are left out even if they hold an
// option.
double OwnedCharacter::GetPotentialTotal(PotentialType type) const
{
    double total = 0;
    for (const CharPotentialSlot& slot : GetOpenPotentials())
        if (slot.GetOption() == type)
            total += slot.GetValue();
    return total;
}

// Each further lock costs more than the one before: 500 without locks, then 700, 1100 and 1700 for
// one, two and three.
std::int64_t OwnedCharacter::GetPotentialRerollCost() const
{
    const std::int64_t locked = std::ranges::count_if(GetOpenPotentials(), &CharPotentialSlot::IsLocked);
    return 500 + 100 * locked * (locked + 1);
}

// The hero must stay alive until the task has finished, since the draw and the code after it use
// this object.
Task<UpgradeResult> OwnedCharacter::RollPotentialsAsync()
{
    const auto cost = static_cast<double>(GetPotentialRerollCost());
    // Also true when no slot is open, so heroes without ascensions or below the top rarity leave
    // here without paying.
    if (AreAllPotentialsLocked())
        co_return UpgradeResult::NothingToDo;
    if (Player().Profile().GetGoods(GoodsType::ARENA_STONE) < cost)
        co_return UpgradeResult::NotEnough;
    // The price is captured by value, so the amount charged is the one checked above, even if
    // locks change in the meantime.
    const UpgradeResult result = co_await Host().DrawAsync([=, this](DrawTransaction& draw) {
        Player().Profile().AddGoods(GoodsType::ARENA_STONE, -cost);
        RerollPotentials(draw, cost);
        Player().Guide().AddProgress(GuideProgressType::POTENTIAL_RESET, 1);
        Player().Quests().AddQuestProgress(QuestProgressKind::POTENTIAL_RESET, 1);
        Player().Story().AddProgress(StoryProgressType::POTENTIAL_RESET, 1);
        return UpgradeResult::Done;
    });
    // Has to wait for the draw, as the new options and grades are only set in there.
    Host().RecalcStats();
    co_return result;
}

void OwnedCharacter::RerollPotentials(DrawTransaction& draw, double cost)
{
    if (!IsTopRarity())
        return;
    m_usedArenaStone += cost;
    Random& random = draw.random;
    for (std::size_t number = 0; number < GetOpenPotentials().size(); ++number) {
        // GetOpenPotentials gives a read-only view of the first slots, so the same number finds
        // the slot to change in m_potentials.
        CharPotentialSlot& slot = m_potentials[number];
        if (slot.IsLocked())
            continue;
        slot.SetOption(static_cast<PotentialType>(random.NextInt(0, ToInt(PotentialType::MAX))));
        // If no grade is picked, the slot keeps its old one, although its option has already been
        // replaced.
        if (const int grade = PickByRate(GameConstants::PotentialGradeRates, random.NextPercent()); grade >= 0)
            slot.SetGrade(grade);
    }
}

// True when a reroll would overwrite at least one slot of the top grade.
bool OwnedCharacter::HasTopGradeUnlockedPotential() const
{
    return std::ranges::any_of(GetOpenPotentials(), [](const CharPotentialSlot& slot) {
        return !slot.IsLocked() && slot.GetGrade() == GameConstants::TopRarity;
    });
}

// True for an empty list as well, which RollPotentialsAsync depends on.
bool OwnedCharacter::AreAllPotentialsLocked() const
{
    return std::ranges::all_of(GetOpenPotentials(), &CharPotentialSlot::IsLocked);
}

// Init must have run before loading: the rarity decides whether the sections after the collection
// fields are visited, and the number of slots decides how many are read.
void OwnedCharacter::VisitFields(DocumentFields& fields)
{
    fields.Optional("CostumeID", m_costumeId);
    VisitCard(fields);
    fields.Optional("LevelCollectionIndex", m_levelCollectionIndex);
    fields.Optional("TranscendCollection", m_transcendCollection);
    if (!IsTopRarity())
        return;

    // The amounts spent are only stored together with the upgrades that they paid for.
    if (fields.Holds("Potential")) {
        fields.Optional("UsedArenaStone", m_usedArenaStone);
        fields.Map("Potential", [this](DocumentFields& slots) {
            // Slots without an option are left out when saving. Each slot is stored under its
            // number, so with slots 0 and 2 filled, the second one returns to its place and
            // doesn't move up to 1.
            for (int number = 0; number < static_cast<int>(m_potentials.size()); ++number)
                if (slots.IsLoading() || m_potentials[number].GetOption() != PotentialType::NONE)
                    slots.Map(number, [&](DocumentFields& slot) { m_potentials[number].VisitFields(slot); });
        });
    }
    if (fields.Holds("Weapon")) {
        fields.Optional("UsedTowerStone", m_usedTowerStone);
        // The names of the WeaponStatType members are the keys in the document, so renaming one
        // would lose touch with levels already saved.
        fields.Map("Weapon", [this](DocumentFields& weapon) {
            for (const WeaponStatType type : EnumMembers<WeaponStatType>())
                weapon.Map(EnumName(type), [&](DocumentFields& stat) { m_weapons[type].VisitFields(stat); });
        });
    }
    VisitIfrit(fields);
    if (fields.Holds("Fame")) {
        fields.Optional("UsedFameStone", m_usedFameStone);
        fields.Map("Fame", [this](DocumentFields& fame) { m_fame.VisitFields(fame); });
    }
}

} // namespace lantern
