// Checks heroes, monsters, skills, costumes, advancement trials and growth.
#include "Checker.h"
#include "core/constants/Battle.h"
#include "core/constants/Growth.h"
#include "core/constants/Party.h"
#include "core/constants/UnlockStages.h"

#include <algorithm>
#include <map>

namespace lantern {

namespace {

// Characters with hard-coded ids in EnemySpawner and EnemyStats.
std::set<int> GetRequiredCharacters()
{
    // Joins single ids, those of the daily dungeon and two ranges with both ends included: 41
    // monsters from 41000 to 41040 and 5 bosses from 41101 to 41105. An id that is in several of
    // them counts once.
    std::set<int> ids = {42001, 42002, 42003, 42011, 43211, 43401, 43501, 43601, 43602, 43603, 43701, 43801};
    ids.insert(GameConstants::DailyDungeonCharIds.begin(), GameConstants::DailyDungeonCharIds.end());
    for (int monster = 41000; monster <= 41040; ++monster)
        ids.insert(monster);
    for (int boss = 41101; boss <= 41105; ++boss)
        ids.insert(boss);
    return ids;
}

// Checks that each visual effect is used with one cast type only.
class EffectUsage
{
public:
    // Keeps a reference, so the checker has to outlive this object.
    explicit EffectUsage(Checker& checker) : m_checker(checker) {}

    // The first use of an effect sets its cast type, and later uses are compared with it. Heroes
    // and costumes have to go through the same object, or conflicts between them stay unnoticed.
    void Add(const std::vector<SkillSlotType>& slots, const std::string& location)
    {
        for (const SkillSlotType& slot : slots) {
            // An effect and a cast type need each other: a name without a cast type fails, and so
            // does a cast type without a name.
            if (slot.effect.empty() != (slot.castType == SkillCastType::NONE))
                m_checker.Fail(location, "effect {} is cast as {}", slot.effect, EnumName(slot.castType));
            // try_emplace leaves an existing entry as it is, so use->second is still the cast type
            // of the first use when a later one differs.
            const auto [use, isNew] = m_uses.try_emplace(slot.effect, slot.castType);
            if (!isNew && use->second != slot.castType)
                m_checker.Fail(location, "effect {} is cast as {}, and elsewhere as {}", slot.effect,
                               EnumName(slot.castType), EnumName(use->second));
        }
    }

private:
    Checker& m_checker;
    // Name of the effect to the cast type of its first use.
    std::map<std::string, SkillCastType> m_uses;
};

// Checks one skill of a character. The slot starts at 0 here, but messages and game rules count
// from 1.
void CheckSkillSlot(Checker& checker, const CharacterRow& row, std::size_t slot, const std::string& character)
{
    // Timings and types are parallel lists: the same index is the same skill.
    const SkillSlotTiming& timing = row.GetSkillTimings()[slot];
    const SkillCastType castType = row.GetSkillTypes()[slot].castType;
    const std::string location = fmt::format("{}, skill {}", character, slot + 1);
    // A copy, so that the end time can be appended and one search covers it together with the
    // hits.
    std::vector<float> times = timing.hitTimes;
    times.push_back(timing.endTime);
    // Equal times fail as well: hits at 0.2 and 0.5 with an end at 0.5 are reported, with an end
    // at 0.8 they pass.
    if (std::ranges::adjacent_find(times, std::greater_equal()) != times.end())
        checker.Fail(location, "its times don't rise");
    // Slot 0 gets no such exception: without a skill there, the lookup below is what reports it.
    if (timing.skillId == 0 && slot > 0 && castType == SkillCastType::NONE)
        return; // monsters have fewer skills

    // A skill can have several effects, one per row. Distance, shown range and activation are read
    // from the first one only.
    const TableRows<SkillRow>& effects = checker.GetTables().GetSkillRows(timing.skillId);
    // Has to return, because the checks below read effects[0].
    if (effects.empty())
        return checker.Fail(location, "unknown skill {}", timing.skillId);
    if (timing.hitTimes.empty() || effects[0].GetDistance() <= 0)
        checker.Fail(location, "it has no hit times or no distance");
    if (castType == SkillCastType::RANGE && !effects[0].IsShowRange())
        checker.Fail(location, "its range isn't shown on the ground");
    // Index 1 is slot 2 of the message.
    if (effects[0].GetActivation() == SkillActivation::PASSIVE && slot != 1)
        checker.Fail(location, "passive skills only work in slot 2");
    if (slot > 0)
        checker.RequireText(timing.skillId, location);
    const auto dealsHpPercent = [](const SkillRow& effect) {
        return effect.GetSkillType() == SkillEffectType::ACTION_DOT_WORLDBOSS;
    };
    // Looks at all effects of the skill, not just the first, and only for heroes; monsters may
    // have such a skill.
    if (row.IsPlayer() && std::ranges::any_of(effects, dealsHpPercent))
        checker.Fail(location, "its damage is a percentage of HP, which are unlimited for the world boss");
}

// Checks the required ids first, then each character with its skills, and finally what only the
// whole table can show: the spread of rarities and the first party.
void CheckCharacters(Checker& checker, EffectUsage& effects)
{
    const TableManager& tables = checker.GetTables();
    for (const int id : GetRequiredCharacters())
        if (!tables.GetCharacters().Find(id))
            checker.Fail("Character", "{} is missing, which some battles use by its id", id);
    // Collects the rarities of heroes only, so a monster can't fill the place of a missing hero.
    std::set<int> rarities;
    for (const CharacterRow& row : tables.GetCharacters()) {
        const std::string location = fmt::format("Character {}", row.GetId());
        checker.RequireText(row.GetId(), location);
        effects.Add(row.GetSkillTypes(), location);
        if (row.GetRoleType() == RoleType::NONE || row.GetRarity() < 0 || row.GetRarity() > GameConstants::TopRarity)
            checker.Fail(location, "{} of rarity {}", EnumName(row.GetRoleType()), row.GetRarity());
        for (const StatType stat : {StatType::ATTACK, StatType::DEFENSE, StatType::HP})
            if (row.GetStat(stat) <= 0)
                checker.Fail(location, "no {}", EnumName(stat));
        for (std::size_t slot = 0; slot < row.GetSkillTimings().size(); ++slot)
            CheckSkillSlot(checker, row, slot, location);
        if (row.IsPlayer()) {
            rarities.insert(row.GetRarity());
            // Text ids are derived from the hero's id: hero 42 needs the texts 42, 420 and 4200.
            checker.RequireText(row.GetId() * 10, location);  // description
            checker.RequireText(row.GetId() * 100, location); // text of the illustration
        }
    }
    // Rarities start at 0, hence the + 1: a top rarity of 4 would need 5 different values.
    if (rarities.size() != GameConstants::TopRarity + 1)
        checker.Fail("Character", "one of the rarities has no hero");
    const auto isDefender = [&](int id) { return tables.GetCharacter(id).GetRoleType() == RoleType::DEFENSE; };
    if (std::ranges::none_of(GameConstants::StartCharacterIds, isDefender))
        checker.Fail("Character", "the first party has no defender");
}

// --- skills ---

// Effects without a function in battles.
const std::set<SkillEffectType> UnusedEffects = {SkillEffectType::BUFF_SPEED_UP, SkillEffectType::BUFF_ATTACK_AP_UP,
                                                 SkillEffectType::BUFF_DEFENCE_AP_UP,
                                                 SkillEffectType::ACTION_ATTACK_AP_DOWN};
// Targets that never match a unit.
const std::set<SkillTargetType> UnusedTargets = {SkillTargetType::MY_HP_LOW_DEBUFF, SkillTargetType::ENEMY_ALL,
                                                 SkillTargetType::ENEMY_HP_LOW_BUFF};

// Checks one effect by itself. What depends on the other effects of the same skill is in
// CheckSkills.
void CheckSkillRow(Checker& checker, const SkillRow& row)
{
    const std::string location = fmt::format("Skill {}, effect {}", row.GetId(), ToInt(row.GetSkillType()));
    const SkillTargetType target = row.GetTarget();
    // These flags sort the targets into groups. A new target with an area has to be added here, or
    // its range is reported as not fitting.
    const bool isRay = target == SkillTargetType::RAY || target == SkillTargetType::RAY4;
    const bool isRandom = target == SkillTargetType::RANDOM_RANGE || target == SkillTargetType::ENEMY_RANDOM_RANGE;
    const bool hasArea =
        isRay || isRandom || target == SkillTargetType::ENEMY_RANGE || target == SkillTargetType::MY_RANGE;
    const bool isBuff = row.GetBuffCategory() != BuffCategory::NONE;
    // The text belongs to the type of the effect, not to the skill, so skills with the same effect
    // share it.
    checker.RequireText(ToInt(row.GetSkillType()), location);
    // The number in the table may match no member of the enum, which the count finds.
    if (std::ranges::count(EnumMembers<SkillEffectType>(), row.GetSkillType()) == 0 ||
        UnusedEffects.contains(row.GetSkillType()))
        checker.Fail(location, "it does nothing");
    if (UnusedTargets.contains(target) ||
        (row.GetSkillType() == SkillEffectType::ACTION_SPAWN_BOMB && target != SkillTargetType::MY))
        checker.Fail(location, "it finds no target as {}", EnumName(target));
    // Both conditions work in two directions. Rays need a range and a ray distance, other areas
    // need a range only, and the remaining targets must have neither.
    if (hasArea != (row.GetRange() > 0) || isRay != (row.GetRayDistance() > 0))
        checker.Fail(location, "its range or ray doesn't fit its target {}", EnumName(target));
    if (isRandom && !row.IsShowRange())
        checker.Fail(location, "random targets need a shown range");
    // A buff needs both a duration and an icon. Any other effect fails if it has either of them.
    if (isBuff != (row.GetBuffTime() > 0) || isBuff != !row.GetBuffIcon().empty())
        checker.Fail(location, "it lasts {} seconds with icon {}", row.GetBuffTime(), row.GetBuffIcon());
    // The chance is in percent: 100 is allowed and means certain, while 0 would make the effect
    // useless.
    if (row.GetRate() <= 0 || row.GetRate() > 100)
        checker.Fail(location, "its chance is {} %", row.GetRate());
}

void CheckSkills(Checker& checker)
{
    constexpr int BombShield = 24051; // of BattleTeam::SpawnBombs
    // Looked up by id and type of effect, since one skill id can stand for several effects.
    const SkillRow* shield = checker.GetTables().GetSkill(BombShield, SkillEffectType::BUFF_SHIELD_COUNT);
    if (!shield || shield->GetBuffCategory() != BuffCategory::BUFF)
        checker.Fail(fmt::format("Skill {}", BombShield), "its shield is missing");
    for (const int id : {21101, 21103, 21105, 24002, 24142, 24182}) // see UnitSkillSlot.cpp
        if (checker.GetTables().GetSkillRows(id).empty())
            checker.Fail("Skill", "{} is missing", id);

    // The source table has one row per effect, so ids repeat in it. The set leaves each id once,
    // and the effects are then fetched together.
    std::set<int> ids;
    for (const nlohmann::json& row : checker.GetSources().GetTable("Skill"))
        ids.insert(row["id"].get<int>());
    for (const int id : ids) {
        // Both variables start anew for each skill, as the rules below apply within one skill.
        std::set<SkillEffectType> buffs;
        bool bHealed = false;
        for (const SkillRow& row : checker.GetTables().GetSkillRows(id)) {
            CheckSkillRow(checker, row);
            // Tested before bHealed is updated, so the heal itself may choose the weakest unit.
            // Only effects after it fail, because the heal can change which unit has the lowest
            // HP.
            if (bHealed && row.GetTarget() == SkillTargetType::MY_HP_LOW)
                checker.Fail(fmt::format("Skill {}", id), "after its heal, another unit may be the weakest");
            bHealed |= row.GetSkillType() == SkillEffectType::BUFF_HEAL;
            // Only buffs are put into the set, so an effect without a buff category may occur
            // twice in a skill.
            if (row.GetBuffCategory() != BuffCategory::NONE && !buffs.insert(row.GetSkillType()).second)
                checker.Fail(fmt::format("Skill {}", id), "duplicate buff {}", ToInt(row.GetSkillType()));
        }
    }
}

// --- costumes and growth ---

void CheckCostumes(Checker& checker, EffectUsage& effects)
{
    // Declared outside both loops, so that ids are compared across all heroes.
    std::set<int> ids;
    for (const auto& [charId, rows] : checker.GetTables().GetCostumeRows())
        for (const CostumeRow& row : rows) {
            const std::string location = fmt::format("Costume {}", row.GetId());
            checker.RequireText(row.GetId(), location);
            effects.Add(row.GetSkillTypes(), location);
            if (!ids.insert(row.GetId()).second)
                checker.Fail(location, "another hero has a costume with this id");
            // Goes on with the next costume, because the comparison below needs the hero's own
            // skills.
            if (!checker.Exists(GoodsType::CHAR, charId)) {
                checker.Fail(location, "unknown hero {}", charId);
                continue;
            }
            const std::vector<SkillSlotType>& own = checker.GetTables().GetCharacter(charId).GetSkillTypes();
            // A costume can replace the effect of a skill but not give it an area. So a RANGE cast
            // is accepted only where the hero's own skill is cast as RANGE, too.
            for (std::size_t slot = 0; slot < own.size(); ++slot)
                if (row.GetSkillTypes()[slot].castType == SkillCastType::RANGE &&
                    own[slot].castType != SkillCastType::RANGE)
                    checker.Fail(location, "skill {} has no area for its effect", slot + 1);
        }
}

void CheckTrials(Checker& checker)
{
    constexpr int MaxEnemies = 20;
    const TableRows<AdvancementRow>& rows = checker.GetTables().GetAdvancementRows();
    std::vector<int> stages;
    // Starts at 0, so the first trial already needs a bonus above 0.
    int statUp = 0;
    for (const AdvancementRow& row : rows) {
        const std::string location = fmt::format("Advancement {}", row.GetId());
        stages.push_back(row.GetStage());
        checker.RequireText(row.GetId(), location);
        checker.CheckRewards(row.GetRewards(), 1, location,
                             [](const GoodsInfo& goods) { return goods.type == GoodsType::CHAR; });
        int enemies = 0;
        for (const int id : row.GetCharIds()) {
            // Id 0 is an empty place. The comparison adds 1 for each place that is taken.
            enemies += id != 0;
            if (id != 0 && !checker.Exists(GoodsType::CHAR, id))
                checker.Fail(location, "unknown hero {}", id);
        }
        if (enemies < 1 || enemies > MaxEnemies)
            checker.Fail(location, "{} enemies instead of 1 to {}", enemies, MaxEnemies);
        // exchange returns the bonus of the trial before and stores the present one. Bonuses of
        // 10, 20, 20 fail at the third, since an equal one isn't a rise.
        if (row.GetStatUp() <= std::exchange(statUp, row.GetStatUp()))
            checker.Fail(location, "its stat bonus doesn't rise");
    }
    checker.CheckDifficulty(stages, "Advancement");
    // The size is tested first, which keeps front() away from an empty list.
    if (stages.size() < 5 || stages.front() > GameConstants::AdvancementUnlockStage)
        checker.Fail("Advancement", "there are too few, or the first is harder than the stage that opens them");
}

void CheckGrowth(Checker& checker)
{
    for (const PotentialType type : EnumMembers<PotentialType>()) {
        const std::vector<float>& grades = checker.GetTables().GetPotentialRow(type).GetValues();
        // Grades have to rise strictly, and as the first is above 0, the others are as well. An
        // empty list fails before front() is called.
        if (grades.empty() || grades.front() <= 0 ||
            std::ranges::adjacent_find(grades, std::greater_equal()) != grades.end())
            checker.Fail(fmt::format("Potential {}", EnumName(type)), "its grades don't rise from above 0");
    }

    // Steps are counted from 0 to CharTranscendMax, so the table has one row more than the
    // maximum.
    const std::size_t steps = checker.GetSources().GetTable("Transcend").size();
    if (steps != GameConstants::CharTranscendMax + 1)
        checker.Fail("Transcend", "{} steps instead of {}", steps, GameConstants::CharTranscendMax + 1);
    // last begins at 1 again for each rarity, so the first step costs at least one card. Costs may
    // stay equal but not fall: 1, 2, 2 passes, and a 1 after that fails.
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
    // One object for both calls that take it: the cast types found in CheckCharacters are still
    // there when CheckCostumes compares its own. The other checks don't depend on the order.
    EffectUsage effects(checker);
    CheckCharacters(checker, effects);
    CheckSkills(checker);
    CheckCostumes(checker, effects);
    CheckTrials(checker);
    CheckGrowth(checker);
}

} // namespace lantern
