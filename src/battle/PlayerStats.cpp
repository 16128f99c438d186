/*
 * Turns a hero's base values and the player's collected bonuses into final battle stats, and packs
 * them into arena teams. MakeArenaTeam calls CalcPlayerStats for each hero it finds, which makes
 * one StatCalculator per stat; that one gathers the percentages and hands them to ApplyBonuses
 * stage by stage. The lookups depend on matching orders in several enumerations, so a change to
 * one of those can shift bonuses to the wrong stat.
 */
#include "battle/PlayerStats.h"

#include "features/arena/ArenaUserEntry.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/GrowStatData.h"
#include "features/growth/RelicCollection.h"
#include "features/pets/PetCollection.h"
#include "features/shop/AdBuffState.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"

#include <initializer_list>

namespace lantern {

namespace {

// Adds the bonuses of one stage. Stages multiply; their order affects the rounding, and players compare numbers.
double ApplyBonuses(double value, std::initializer_list<double> percents)
{
    // Percentages of one stage all refer to this starting value, so they add up: 100 with 10 and
    // 20 gives 130. In two separate stages the same bonuses would give 110 and then 132, so moving
    // a bonus to another stage changes the stat.
    const double start = value;
    for (const double percent : percents)
        value += start * percent * 0.01;
    return value;
}

// Calculates one stat of a hero. Related stats have the same order in every enumeration, so one offset from the first
// stat finds the bonuses of all sources.
class StatCalculator
{
public:
    // The main stats use their own number as the offset, so ATTACK has to be 0 and the four must
    // lead StatType. HIT gets 0 and DODGE its distance from HIT. Other stats get 0, so that At
    // returns exactly the entry named in Calc.
    StatCalculator(const PlayerData& player, OwnedCharacter& hero, StatType stat)
        : m_player(player),
          m_hero(hero),
          m_stat(stat),
          m_offset(stat <= StatType::HP_RECOVER                       ? ToInt(stat)
                   : stat == StatType::HIT || stat == StatType::DODGE ? ToInt(stat) - ToInt(StatType::HIT)
                                                                      : 0)
    {
    }

    // Main stats multiply several stages and aim stats use one, but the listed rates simply add
    // points: a base of 5 with bonuses of 3 and 2 gives 10. A stat without a case keeps its base.
    double Calc(double base) const
    {
        using enum StatType;
        using Grown = GrowStatType;
        using Relic = RelicEffectType;
        switch (m_stat) {
        case ATTACK:
        case DEFENSE:
        case HP:
        case HP_RECOVER:
            return CalcMain(base);
        case HIT:
        case DODGE:
            return CalcAim(base);
        case CRI_RATE:
            return base + Grow(Grown::CRI_RATE_TOTEM) + Potential(PotentialType::CRI_RATE) + RelicOf(Relic::CRI_RATE);
        case CRI_DMG:
            return base + Grow(Grown::CRI_DMG_TOTEM) + Potential(PotentialType::CRI_DMG) + RelicOf(Relic::CRI_DMG);
        case DAMAGE_UP:
            return base + Grow(Grown::DAMAGE_UP_TOTEM) + RelicOf(Relic::DAMAGE_UP) + Weapon(WeaponStatType::DAMAGE_UP) +
                   Grow(Grown::DAMAGE_UP_TRAINING);
        case DAMAGE_REDUCTION:
            return base + Grow(Grown::DAMAGE_DOWN_TOTEM) + Grow(Grown::DAMAGE_DOWN_SEAL) + RelicOf(Relic::DAMAGE_DOWN);
        case CRI_RATE_DOWN:
            return base + RelicOf(Relic::CRI_RATE_DOWN) + Grow(Grown::CRI_RATE_DOWN_TOTEM);
        case CRI_DMG_DOWN:
            return base + RelicOf(Relic::CRI_DMG_DOWN) + Grow(Grown::CRI_DMG_DOWN_TOTEM);
        case REDUCTION_RATE:
            return base + Grow(Grown::REDUCTION_RATE_SEAL) + RelicOf(Relic::REDUCTION_RATE);
        case DAMAGE_MITIGATION:
            return base + m_hero.GetFame().GetStatBonus(m_stat);
        default:
            return base;
        }
    }

private:
    double CalcMain(double value) const
    {
        // HP and its recovery share one advert buff, attack and defense the other. An inactive
        // buff counts as 0 percent and leaves the stage unchanged.
        const bool bHealth = m_stat == StatType::HP || m_stat == StatType::HP_RECOVER;
        const AdBuffType advert = bHealth ? AdBuffType::HP : AdBuffType::ATK;
        const AdBuffState& adverts = m_player.AdBuffs();

        value = ApplyBonuses(value, {adverts.IsActive(advert) ? adverts.GetBonusPercent(advert) : 0,
                                     Grow(GrowStatType::ATTACK_GOLD), Grow(GrowStatType::ATTACK_LEVEL),
                                     Grow(GrowStatType::ATTACK_WORLDBOSS), Grow(GrowStatType::ATTACK_TRAINING),
                                     Grow(GrowStatType::ATTACK_TOTEM), m_player.Advancement().GetStatBonus()});
        // The figure relics are numbered in the opposite direction, so the offset is subtracted:
        // offset 2 reads the entry two before FIGURE_ATTACK. RelicOf would add it and fetch the
        // wrong relic, hence the direct call to SumRelicValue.
        const auto figureRelic = static_cast<RelicEffectType>(ToInt(RelicEffectType::FIGURE_ATTACK) - m_offset);
        value = ApplyBonuses(value, {m_player.Relics().SumRelicValue(figureRelic), Pet(BonusStatType::ATTACK_FIGURE),
                                     m_player.Figures().SumStatValue()});
        value = ApplyBonuses(value, {Grow(GrowStatType::ATTACK_EMBLEM), Pet(BonusStatType::ATTACK_EMBLEM),
                                     Pet(BonusStatType::ATTACK_SEAL), Grow(GrowStatType::ATTACK_SEAL)});
        value = ApplyBonuses(value, {Pet(BonusStatType::ATTACK_COSTUME), m_player.Costumes().GetTotalBonus()});
        value = ApplyBonuses(value, {Pet(BonusStatType::ATTACK_BOSSRAID), m_player.BossRaidDice().GetStat()});
        // Not all sources here follow the offset. The weapon's HP value serves both health stats
        // and is 0 for attack and defense, the Ifrit sum is the same for all four, and fame is
        // asked by the stat itself.
        return ApplyBonuses(value, {RelicOf(RelicEffectType::ATTACK), Pet(BonusStatType::ATTACK),
                                    bHealth ? m_hero.GetWeaponStat(WeaponStatType::HP, 0) : 0,
                                    m_hero.GetIfrit().GetLevelBonusSum(0), m_hero.GetFame().GetStatBonus(m_stat),
                                    Potential(PotentialType::ATTACK)});
    }

    double CalcAim(double value) const
    {
        // All nine sources share one stage, so their percentages add up before they act on the
        // base. Only the Ifrit sum is the same for both aim stats.
        return ApplyBonuses(
            value, {Grow(GrowStatType::HIT_TOTEM), Grow(GrowStatType::HIT_EMBLEM), Grow(GrowStatType::HIT_SEAL),
                    Potential(PotentialType::HIT), Weapon(WeaponStatType::HIT), RelicOf(RelicEffectType::HIT),
                    RelicOf(RelicEffectType::HIT2), m_hero.GetIfrit().GetLevelBonusSum(0), Pet(BonusStatType::HIT)});
    }

    // The cast isn't checked. Related entries have to stay next to each other and in the order of
    // StatType; a new value between them would silently read some other bonus.
    template <class E>
    E At(E first) const
    {
        return static_cast<E>(ToInt(first) + m_offset);
    }
    double Grow(GrowStatType first) const { return m_player.GrowStats().GetStatBonus(At(first)); }
    double RelicOf(RelicEffectType first) const { return m_player.Relics().SumRelicValue(At(first)); }
    double Pet(BonusStatType first) const { return m_player.Pets().SumStatValue(At(first)); }
    double Potential(PotentialType first) const { return m_hero.GetPotentialTotal(At(first)); }
    double Weapon(WeaponStatType first) const { return m_hero.GetWeaponStat(At(first), 0); }

    const PlayerData& m_player;
    OwnedCharacter& m_hero;
    const StatType m_stat;
    const int m_offset;
};

} // namespace

// Returns an empty block if the player doesn't have the hero. Without the base, the result shows
// the bonuses alone: main stats start from 1, so 50 percent in one stage reads 1.5, and aim stats
// start from 100, so 5 percent reads 105.
StatBlock CalcPlayerStats(const PlayerData& player, int charId, bool bWithBase)
{
    StatBlock stats{};
    OwnedCharacter* hero = player.Characters().GetCharacter(charId);
    if (!hero)
        return stats;
    for (const StatType stat : EnumMembers<StatType>()) {
        const bool bAim = stat == StatType::HIT || stat == StatType::DODGE;
        const double base =
            bWithBase ? hero->GetStat(stat) + player.Characters().GetCollectionStatBonus(stat) : (bAim ? 100 : 1);
        stats[stat] = StatCalculator(player, *hero, stat).Calc(base);
    }
    return stats;
}

// A deck number selects a global arena deck, and no value the current deck. The team has one entry
// per slot, so positions are kept: slots 3, 0, 7 give three entries, the middle one left at its
// defaults. The same happens to a hero the player doesn't have.
std::vector<ArenaUserCharEntry> MakeArenaTeam(const PlayerData& player, std::optional<int> globalArenaDeck)
{
    const Deck& deck =
        globalArenaDeck ? player.ArenaGlobalDeck().GetDeck(*globalArenaDeck) : player.Characters().GetCurrentDeck();
    std::vector<ArenaUserCharEntry> team(deck.GetSlots().size());
    for (std::size_t slot = 0; slot < team.size(); ++slot) {
        const int charId = deck.GetSlots()[slot];
        const OwnedCharacter* hero = charId > 0 ? player.Characters().GetCharacter(charId) : nullptr;
        if (!hero)
            continue;
        ArenaUserCharEntry& entry = team[slot];
        entry.SetCharId(charId);
        entry.SetCostumeId(hero->GetCostumeId());
        entry.SetLevel(hero->GetLevel());
        entry.SetTranscend(hero->GetTranscend());
        entry.SetIfritLevel(hero->GetIfrit().GetLevel());
        // The entry receives finished numbers, not their sources, so later growth shows up only
        // when the team is made again.
        const StatBlock stats = CalcPlayerStats(player, charId);
        for (const StatType stat : EnumMembers<StatType>())
            entry.SetStat(stat, stats[stat]);
    }
    return team;
}

} // namespace lantern
