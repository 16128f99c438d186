// Heroes, monsters, their skills and costumes, and what makes heroes stronger.
#include "Checker.h"
#include "core/constants/Battle.h"
#include "core/constants/Growth.h"
#include "core/constants/Party.h"
#include "core/constants/UnlockStages.h"

#include <algorithm>
#include <map>

namespace lantern {

namespace {

// Fighters that the battles ask for by their id.
std::set<int> GetNeededFighters()
{
    std::set<int> ids = {42001, 42002, 42003, 42011, 43211, 43401, 43501, 43601, 43602, 43603, 43701, 43801};
    ids.insert(GameConstants::DailyDungeonCharIds.begin(), GameConstants::DailyDungeonCharIds.end());
    for (int monster = 41000; monster <= 41040; ++monster)
        ids.insert(monster);
    for (int boss = 41101; boss <= 41105; ++boss)
        ids.insert(boss);
    return ids;
}

// An effect looks right only in one way of casting.
class EffectUse
{
public:
    explicit EffectUse(Checker& checker) : m_checker(checker) {}

    void Add(const std::vector<SkillSlotType>& slots, const std::string& place)
    {
        for (const SkillSlotType& slot : slots) {
            if (slot.effect.empty() != (slot.castType == SkillCastType::NONE))
                m_checker.Fail(place, "effect {} is cast as {}", slot.effect, EnumName(slot.castType));
            const auto [use, isNew] = m_uses.try_emplace(slot.effect, slot.castType);
            if (!isNew && use->second != slot.castType)
                m_checker.Fail(place, "effect {} is cast as {}, and elsewhere as {}", slot.effect,
                               EnumName(slot.castType), EnumName(use->second));
        }
    }

private:
    Checker& m_checker;
    std::map<std::string, SkillCastType> m_uses;
};

void CheckSkillSlot(Checker& checker, const CharacterRow& row, std::size_t slot, const std::string& fighter)
{
    const SkillSlotTiming& timing = row.GetSkillTimings()[slot];
    const SkillCastType castType = row.GetSkillTypes()[slot].castType;
    const std::string place = fmt::format("{}, skill {}", fighter, slot + 1);
    std::vector<float> times = timing.hitTimes;
    times.push_back(timing.endTime);
    if (std::ranges::adjacent_find(times, std::greater_equal()) != times.end())
        checker.Fail(place, "its times don't rise");
    if (timing.skillId == 0 && slot > 0 && castType == SkillCastType::NONE)
        return; // monsters have fewer

    const TableRows<SkillRow>& effects = checker.GetTables().GetSkillRows(timing.skillId);
    if (effects.empty())
        return checker.Fail(place, "unknown skill {}", timing.skillId);
    if (timing.hitTimes.empty() || effects[0].GetDistance() <= 0)
        checker.Fail(place, "it has no hit times or no distance");
    if (castType == SkillCastType::RANGE && !effects[0].IsShowRange())
        checker.Fail(place, "its range isn't shown on the ground");
    if (effects[0].GetActivation() == SkillActivation::PASSIVE && slot != 1)
        checker.Fail(place, "a passive skill works in the second place only");
    if (slot > 0)
        checker.NeedText(timing.skillId, place);
    const auto withers = [](const SkillRow& effect) {
        return effect.GetSkillType() == SkillEffectType::ACTION_DOT_WORLDBOSS;
    };
    if (row.IsPlayer() && std::ranges::any_of(effects, withers))
        checker.Fail(place, "it withers the world boss, whose HP have no end");
}

void CheckFighters(Checker& checker, EffectUse& effects)
{
    const TableManager& tables = checker.GetTables();
    for (const int id : GetNeededFighters())
        checker.NeedFighter(id, "Character");
    std::set<int> rarities;
    for (const CharacterRow& row : tables.GetCharacters()) {
        const std::string place = fmt::format("Character {}", row.GetId());
        checker.NeedText(row.GetId(), place);
        effects.Add(row.GetSkillTypes(), place);
        if (row.GetRoleType() == RoleType::NONE || row.GetRarity() < 0 || row.GetRarity() > GameConstants::TopRarity)
            checker.Fail(place, "{} of rarity {}", EnumName(row.GetRoleType()), row.GetRarity());
        for (const StatType stat : {StatType::ATTACK, StatType::DEFENSE, StatType::HP})
            if (row.GetStat(stat) <= 0)
                checker.Fail(place, "no {}", EnumName(stat));
        for (std::size_t slot = 0; slot < row.GetSkillTimings().size(); ++slot)
            CheckSkillSlot(checker, row, slot, place);
        if (row.IsPlayer()) {
            rarities.insert(row.GetRarity());
            checker.NeedText(row.GetId() * 10, place);  // who it is
            checker.NeedText(row.GetId() * 100, place); // the story of the picture
        }
    }
    if (rarities.size() != GameConstants::TopRarity + 1)
        checker.Fail("Character", "one of the rarities has no hero");
    const auto guards = [&](int id) { return tables.GetCharacter(id).GetRoleType() == RoleType::DEFENSE; };
    if (std::ranges::none_of(GameConstants::StartCharacterIds, guards))
        checker.Fail("Character", "the first party has no defender");
}

// --- skills ---

// Effects without a function in battles.
const std::set<SkillEffectType> IdleEffects = {SkillEffectType::BUFF_SPEED_UP, SkillEffectType::BUFF_ATTACK_AP_UP,
                                               SkillEffectType::BUFF_DEFENCE_AP_UP,
                                               SkillEffectType::ACTION_ATTACK_AP_DOWN};
// Targets that never match a unit.
const std::set<SkillTargetType> IdleTargets = {SkillTargetType::MY_HP_LOW_DEBUFF, SkillTargetType::ENEMY_ALL,
                                               SkillTargetType::ENEMY_HP_LOW_BUFF};

void CheckSkillRow(Checker& checker, const SkillRow& row)
{
    const std::string place = fmt::format("Skill {}, effect {}", row.GetId(), ToInt(row.GetSkillType()));
    const SkillTargetType target = row.GetTarget();
    const bool isRay = target == SkillTargetType::RAY || target == SkillTargetType::RAY4;
    const bool isRandom = target == SkillTargetType::RANDOM_RANGE || target == SkillTargetType::ENEMY_RANDOM_RANGE;
    const bool hasArea =
        isRay || isRandom || target == SkillTargetType::ENEMY_RANGE || target == SkillTargetType::MY_RANGE;
    const bool lasts = row.GetBuffCategory() != BuffCategory::NONE;
    checker.NeedText(ToInt(row.GetSkillType()), place);
    if (std::ranges::count(EnumMembers<SkillEffectType>(), row.GetSkillType()) == 0 ||
        IdleEffects.contains(row.GetSkillType()))
        checker.Fail(place, "it does nothing");
    if (IdleTargets.contains(target) ||
        (row.GetSkillType() == SkillEffectType::ACTION_SPAWN_BOMB && target != SkillTargetType::MY))
        checker.Fail(place, "it finds no target as {}", EnumName(target));
    if (hasArea != (row.GetRange() > 0) || isRay != (row.GetRayDistance() > 0))
        checker.Fail(place, "its range or ray doesn't fit its target {}", EnumName(target));
    if (isRandom && !row.IsShowRange())
        checker.Fail(place, "it needs places on the ground");
    if (lasts != (row.GetBuffTime() > 0) || lasts != !row.GetBuffIcon().empty())
        checker.Fail(place, "it lasts {} seconds with icon {}", row.GetBuffTime(), row.GetBuffIcon());
    if (row.GetRate() <= 0 || row.GetRate() > 100)
        checker.Fail(place, "its chance is {} %", row.GetRate());
}

void CheckSkills(Checker& checker)
{
    constexpr int Barrier = 24051; // comes with some buffs
    const SkillRow* barrier = checker.GetTables().GetSkill(Barrier, SkillEffectType::BUFF_SHIELD_COUNT);
    if (!barrier || barrier->GetBuffCategory() != BuffCategory::BUFF)
        checker.Fail(fmt::format("Skill {}", Barrier), "its barrier is missing");
    for (const int id : {21101, 21103, 21105, 24002, 24142, 24182}) // they wait before their first use
        if (checker.GetTables().GetSkillRows(id).empty())
            checker.Fail("Skill", "{} is missing", id);

    std::set<int> ids;
    for (const nlohmann::json& row : checker.GetSources().GetTable("Skill"))
        ids.insert(row["id"].get<int>());
    for (const int id : ids) {
        std::set<SkillEffectType> lasting;
        for (const SkillRow& row : checker.GetTables().GetSkillRows(id)) {
            CheckSkillRow(checker, row);
            if (row.GetBuffCategory() != BuffCategory::NONE && !lasting.insert(row.GetSkillType()).second)
                checker.Fail(fmt::format("Skill {}", id), "effect {} lasts twice", ToInt(row.GetSkillType()));
        }
    }
}

// --- costumes and growth ---

void CheckCostumes(Checker& checker, EffectUse& effects)
{
    std::set<int> ids;
    for (const auto& [charId, rows] : checker.GetTables().GetCostumeRows())
        for (const CostumeRow& row : rows) {
            const std::string place = fmt::format("Costume {}", row.GetId());
            checker.NeedText(row.GetId(), place);
            effects.Add(row.GetSkillTypes(), place);
            if (!ids.insert(row.GetId()).second)
                checker.Fail(place, "another hero has a costume with this id");
            if (!checker.Exists(GoodsType::CHAR, charId)) {
                checker.Fail(place, "unknown hero {}", charId);
                continue;
            }
            const std::vector<SkillSlotType>& own = checker.GetTables().GetCharacter(charId).GetSkillTypes();
            for (std::size_t slot = 0; slot < own.size(); ++slot)
                if (row.GetSkillTypes()[slot].castType == SkillCastType::RANGE &&
                    own[slot].castType != SkillCastType::RANGE)
                    checker.Fail(place, "skill {} has no place on the ground to be seen at", slot + 1);
        }
}

void CheckTrials(Checker& checker)
{
    constexpr int MostFoes = 20;
    const TableRows<AdvancementRow>& rows = checker.GetTables().GetAdvancementRows();
    std::vector<int> stages;
    int statUp = 0;
    for (const AdvancementRow& row : rows) {
        const std::string place = fmt::format("Advancement {}", row.GetId());
        stages.push_back(row.GetStage());
        checker.NeedText(row.GetId(), place);
        checker.NeedRewards(row.GetRewards(), 1, place,
                            [](const GoodsInfo& goods) { return goods.type == GoodsType::CHAR; });
        int foes = 0;
        for (const int id : row.GetCharIds()) {
            foes += id != 0;
            if (id != 0 && !checker.Exists(GoodsType::CHAR, id))
                checker.Fail(place, "unknown hero {}", id);
        }
        if (foes < 1 || foes > MostFoes)
            checker.Fail(place, "it is against {}", foes);
        if (row.GetStatUp() <= std::exchange(statUp, row.GetStatUp()))
            checker.Fail(place, "its stat bonus doesn't rise");
    }
    checker.NeedSmoothClimb(stages, "Advancement");
    if (stages.size() < 5 || stages.front() > GameConstants::AdvancementUnlockStage)
        checker.Fail("Advancement", "there are too few, or the first is harder than the stage that opens them");
}

void CheckGrowth(Checker& checker)
{
    for (const PotentialType type : EnumMembers<PotentialType>()) {
        const std::vector<float>& grades = checker.GetTables().GetPotentialRow(type).GetValues();
        if (grades.empty() || grades.front() <= 0 ||
            std::ranges::adjacent_find(grades, std::greater_equal()) != grades.end())
            checker.Fail(fmt::format("Potential {}", EnumName(type)), "its grades don't rise from above 0");
    }

    const std::size_t steps = checker.GetSources().GetTable("Transcend").size();
    if (steps != GameConstants::CharTranscendMax + 1)
        checker.Fail("Transcend", "{} steps instead of {}", steps, GameConstants::CharTranscendMax + 1);
    for (int rarity = 0; rarity <= GameConstants::TopRarity; ++rarity)
        for (int step = 0, last = 1; step < static_cast<int>(steps); ++step) {
            const int cards = checker.GetTables().GetTranscendCost(rarity, step);
            if (cards < std::exchange(last, cards))
                checker.Fail(fmt::format("Transcend, step {}", step), "{} cards for rarity {}", cards, rarity);
        }
}

} // namespace

void CheckHeroes(Checker& checker)
{
    EffectUse effects(checker);
    CheckFighters(checker, effects);
    CheckSkills(checker);
    CheckCostumes(checker, effects);
    CheckTrials(checker);
    CheckGrowth(checker);
}

} // namespace lantern
