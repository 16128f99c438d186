// Checks guide, story, quests and missions: each goal has to be possible at the time of its step.
#include "Checker.h"
#include "core/constants/Chance.h"
#include "core/constants/Events.h"
#include "core/constants/Party.h"
#include "core/constants/UnlockStages.h"
#include "core/DungeonTable.h"

#include <algorithm>
#include <map>

namespace lantern {

namespace {

using Guide = GuideProgressType;
using Story = StoryProgressType;
using Quest = QuestProgressKind;

bool HasIcon(const GoodsInfo& goods)
{
    return !goods.icon.empty();
}

// For guide and story. Quests use HasIcon alone and can therefore give gold.
bool HasIconAndIsNoGold(const GoodsInfo& goods)
{
    return HasIcon(goods) && goods.type != GoodsType::GOLD;
}

// A line of a dialogue and the speaker's portrait.
template <class Row>
void CheckLine(Checker& checker, const Row& row, const std::string& location)
{
    constexpr int PortraitCount = 6;
    // A text of 0 means that the step has no line.
    if (row.GetStoryText() != 0)
        checker.RequireText(row.GetStoryText(), location);
    // Text and portrait are both 0 or both set: text 0 with portrait 0 passes, text 0 with
    // portrait 3 fails.
    if (row.GetStoryImage() < 0 || row.GetStoryImage() > PortraitCount ||
        (row.GetStoryText() != 0) != (row.GetStoryImage() != 0))
        checker.Fail(location, "a line needs a portrait from 1 to {}, and the other way round", PortraitCount);
}

// --- the guide ---

// Simulates the guide, to check that its rewards cover the costs of its steps.
class GuideSimulation
{
public:
    // Plays the steps on paper: what a step gives is added to a balance, and what it needs is
    // taken from it. One object has to see the whole guide.
    explicit GuideSimulation(Checker& checker) : m_checker(checker) {}

    // Call this in the order of the steps, as each call builds on the goods, goals and best stage
    // left by those before. The reward is added last, so a step can't pay for itself.
    void Complete(const GuideRow& row)
    {
        const Guide type = row.GetProgressType();
        const int goal = row.GetProgress();
        m_location = fmt::format("Guide {}", row.GetId());
        // Added before the check, so the count is up to date when a later step asks for cards.
        if (type == Guide::CHAR_SUMMON)
            m_summons += goal;
        if (type == Guide::STAGE)
            m_stage = goal;
        // Pay and FindProblem both read m_reached as it was before this step, so it may only be
        // updated after them.
        Pay(type, goal);
        if (const char* problem = FindProblem(type, goal))
            m_checker.Fail(m_location, "{} {}: {}", EnumName(type), goal, problem);
        // A reset clears the level, too. A second reset without a level-up in between is then
        // reported, as there is nothing left to reset.
        m_reached[type] = type == Guide::CHAR_LEVEL_RESET ? 0 : goal;
        if (type == Guide::CHAR_LEVEL_RESET)
            m_reached[Guide::CHAR_LEVELUP] = 0;
        // Only the first reward is counted; CheckGuide requests exactly one per step.
        if (!row.GetRewards().empty())
            m_goods[row.GetRewards()[0].GetGoodsType()] += row.GetRewards()[0].GetMaxCount();
    }

private:
    // Subtracts even if there is too little, so the balance can become negative: 50 left and a
    // cost of 100 gives a message and -50. Later rewards first have to make up for that.
    void Spend(GoodsType goods, std::int64_t amount)
    {
        if (m_goods[goods] < amount)
            m_checker.Fail(m_location, "it costs {} {}, but only {} are left from the rewards of the guide", amount,
                           GetGoodsInfo(goods).key, m_goods[goods]);
        m_goods[goods] -= amount;
    }

    // Takes the cost of a step from the balance. Types that aren't listed cost nothing.
    void Pay(Guide type, int goal)
    {
        constexpr int SummonCost = 100;
        constexpr int MinBossReward = 888; // stones for the weakest result
        switch (type) {
        case Guide::CHAR_SUMMON:
            // The goal is the number of summons in this step, so 3 of them cost 300.
            return Spend(GoodsType::CRYSTAL, std::int64_t(SummonCost) * goal);
        case Guide::CLOVER_SUMMON:
            return Spend(GoodsType::CLOVER_DROP, std::int64_t(GameConstants::CloverDrawCost) * goal);
        case Guide::GOLD_DUNGEON:
            return Spend(GoodsType::GOLD_TICKET, goal);
        case Guide::EXP_DUNGEON:
            return Spend(GoodsType::EXP_TICKET, goal);
        case Guide::WORLDBOSS_DUNGEON:
            // The fight earns stones before any later step spends them. The lowest reward is
            // assumed, so that the guide also works for the weakest player: 2 fights add 1776.
            m_goods[GoodsType::WORLDBOSS_STONE] += std::int64_t(MinBossReward) * goal;
            return Spend(GoodsType::WORLDBOSS_TICKET, goal);
        case Guide::ADVENTURE:
        case Guide::TOWER:
            // The goal is the stage to reach, not a number of fights. Only the part that is new
            // costs keys: from 3 to 5 takes 2 of them.
            return Spend(GoodsType::GOLDEN_KEY, goal - m_reached[type]);
        case Guide::WORLDBOSS_GOLD:
        case Guide::WORLDBOSS_EXP:
            // Each level has its own price, a fifth of the level rounded down, but at least 1.
            // Levels 1 to 9 cost 1 and levels 10 to 14 cost 2, so going from 8 to 11 costs 1 + 2 +
            // 2 = 5 stones.
            for (int level = m_reached[type] + 1; level <= goal; ++level)
                Spend(GoodsType::WORLDBOSS_STONE, std::max(1, level / 5));
            return;
        default:
            return;
        }
    }

    // Returns nullptr if the goal is possible at this point of the guide, otherwise the reason for
    // the message.
    const char* FindProblem(Guide type, int goal)
    {
        const TableManager& tables = m_checker.GetTables();
        switch (type) {
        case Guide::ADVENTURE: {
            // Goals count from 1 and the table from 0. A stage that doesn't exist gives the same
            // message as one that is too hard.
            const AdventureStageRow* stage = tables.GetAdventureStage(goal - 1);
            return stage && stage->GetStage() <= m_stage ? nullptr : "its enemies are too strong";
        }
        case Guide::TOWER: {
            // As for adventures: floor 1 is row 0, and it may not be harder than the best stage
            // that the guide has asked for.
            const TowerRow* floor = tables.GetTower(goal - 1);
            return floor && floor->GetStage() <= m_stage ? nullptr : "its enemies are too strong";
        }
        case Guide::GROW_ATTACK_LEVEL:
            return goal > 100 ? "a new player has 100 level points" : nullptr;
        case Guide::CHAR_LEVELUP:
            return goal > 50 ? "out of reach" : nullptr;
        // These fail with any goal, since the feature itself is still closed.
        case Guide::TRAINING:
        case Guide::TRAINING_LEVELUP:
        case Guide::PET_SUMMON:
        case Guide::ADVANCEMENT:
        case Guide::ARENA_DUNGEON:
        case Guide::POTENTIAL_RESET:
            return "it opens after the guide";
        case Guide::AD_BUFF:
        case Guide::QUEST_RECEIVE:
        case Guide::NICKNAME:
        case Guide::AUTO_BOSS:
            return goal > 1 ? "only possible once" : nullptr;
        case Guide::CHAR_LEVEL_RESET:
            // Reads the level from before this step, which Complete clears only afterwards.
            return m_reached[Guide::CHAR_LEVELUP] == 0 ? "there is nothing to reset" : nullptr;
        case Guide::CHAR_TRANSCEND:
            // Compares the expected number of cards of one common hero with the cost of the first
            // step for the lowest rarity.
            return CountCommonCards() < tables.GetTranscendCost(0, 0) ? "players don't have enough cards yet" : nullptr;
        case Guide::CHAR_SUMMON_PICKUP: {
            const auto& banners = tables.GetSummonPickUps(SummonType::CHAR);
            // Date 0 marks a banner without an end. Banner 1 doesn't count as a featured one.
            const bool open = std::ranges::any_of(
                banners, [](const SummonPickUpRow* banner) { return banner->GetId() != 1 && banner->GetDate() == 0; });
            return open ? nullptr : "no featured banner is open for good";
        }
        default:
            // The default also catches numbers without a name in the enum, so a wrong type in the
            // table doesn't pass unnoticed.
            return EnumName(type).empty() || type == Guide::NONE ? "nothing counts that" : nullptr;
        }
    }

    // Cards of each common hero after all summons so far.
    double CountCommonCards() const
    {
        const TableManager& tables = m_checker.GetTables();
        const auto heroes = std::ranges::count_if(
            tables.GetCharacters(), [](const CharacterRow& row) { return row.IsPlayer() && row.GetRarity() == 0; });
        // An average, not a guaranteed number: the rate is in percent and is shared evenly by the
        // common heroes. With 100 summons, a rate of 60 and 6 heroes, it gives 100 * 60 / 100 / 6
        // = 10 cards of each.
        return m_summons * tables.GetSummonRate(1).GetRates().at(0) / 100 / static_cast<double>(heroes);
    }

    Checker& m_checker;
    // Set by Complete for the messages of Spend.
    std::string m_location;
    // The balance starts with 6 tickets of each kind. Goods that aren't listed start at 0 when
    // they are first used, and so does a type in m_reached.
    std::map<GoodsType, std::int64_t> m_goods = {
        {GoodsType::GOLD_TICKET, 6}, {GoodsType::EXP_TICKET, 6}, {GoodsType::WORLDBOSS_TICKET, 6}};
    // The last goal of each type, which makes it possible to charge only for the difference.
    std::map<Guide, int> m_reached;
    // Best stage so far, raised by STAGE steps and used as the limit for the strength of enemies.
    int m_stage = 1;
    int m_summons = 0;
};

void CheckGuide(Checker& checker)
{
    const TableManager& tables = checker.GetTables();
    const std::size_t count = checker.GetSources().GetTable("Guide").size();
    // Both ends of the id range are rows, hence the + 1. The row with GuideEndId only marks the
    // end.
    if (count != GameConstants::GuideEndId - GameConstants::FirstGuideId + 1)
        checker.Fail("Guide", "{} rows instead of 81 steps and one that ends them", count);
    if (tables.GetGuide(GameConstants::FirstGuideId).GetProgressType() != Guide::MOVE)
        checker.Fail("Guide", "the first step is not MOVE");
    GuideSimulation simulation(checker);
    // Leaves out the end row, so its text, line and rewards aren't checked. The rising ids are
    // also the order that the simulation depends on.
    for (int id = GameConstants::FirstGuideId; id < GameConstants::GuideEndId; ++id) {
        const GuideRow& row = tables.GetGuide(id);
        const std::string location = fmt::format("Guide {}", id);
        checker.RequireText(id, location);
        CheckLine(checker, row, location);
        checker.CheckRewards(row.GetRewards(), 1, location, HasIconAndIsNoGold);
        simulation.Complete(row);
    }
}

// --- the story ---

// Unlock stages of the features that steps need. Those of ticket dungeons are in DungeonTable.
const std::map<Story, int> StoryUnlockStages = {{Story::DAILY_DUNGEON, GameConstants::DailyDungeonUnlockStage},
                                                {Story::TOUCH_DUNGEON, GameConstants::DailyDungeonUnlockStage},
                                                {Story::EQUIP_CHAR, 1},
                                                {Story::AVOID_DUNGEON, GameConstants::TreasureCharUnlockStage},
                                                {Story::TRAINING, GameConstants::TrainingUnlockStage},
                                                {Story::TRAINING_LEVELUP, GameConstants::TrainingUnlockStage},
                                                {Story::RELIC_LEVELUP, GameConstants::RelicUnlockStage},
                                                {Story::EQUIP_PET, GameConstants::PetUnlockStage},
                                                {Story::ADVANCEMENT, GameConstants::AdvancementUnlockStage},
                                                {Story::TOWER_CHAR_DUNGEON, GameConstants::TowerCharUnlockStage},
                                                {Story::POTENTIAL_RESET, GameConstants::ArenaUnlockStage},
                                                {Story::IFRIT_LEVELUP, GameConstants::IfritUnlockStage},
                                                {Story::TOTEM_LEVELUP, GameConstants::TotemUnlockStage},
                                                {Story::FIGURE_COMPOSE, GameConstants::FigureUnlockStage},
                                                {Story::FIGURE_LEVELUP, GameConstants::FigureUnlockStage},
                                                {Story::GUILD, GameConstants::GuildUnlockStage},
                                                {Story::BREAKTHROUGH_CHAR, GameConstants::BreakThroughUnlockStage},
                                                {Story::FAME_LEVELUP, GameConstants::ArenaGlobalUnlockStage},
                                                {Story::BOSS_RAID_DUNGEON, GameConstants::BossRaidUnlockStage},
                                                {Story::BOSS_RAID_LEVELUP, GameConstants::BossRaidUnlockStage}};

// Ticket dungeons are looked up first, then the map above. A type found in neither counts as
// locked at any stage, so a new story type needs an entry in one of them.
bool IsUnlocked(Story type, int stage)
{
    const auto dungeon = std::ranges::find(GetDungeonInfos(), type, &DungeonInfo::story);
    // NONE is kept out here, so a dungeon whose story is NONE can't unlock it. It isn't in the map
    // either and therefore always fails.
    if (type != Story::NONE && dungeon != GetDungeonInfos().end())
        return stage >= dungeon->unlockStage;
    const auto unlock = StoryUnlockStages.find(type);
    return unlock != StoryUnlockStages.end() && stage >= unlock->second;
}

// Maximum size of the party at this best stage.
int GetPartySize(int stage)
{
    const auto& unlockStages = GameConstants::SlotUnlockStages;
    // Counts the unlock stages up to and including this one, which requires them to be sorted.
    // With 20, 50 and 80, a best stage of 50 gives 2 more slots, and 49 gives 1.
    const auto unlocked = std::ranges::upper_bound(unlockStages, stage) - unlockStages.begin();
    return static_cast<int>(GameConstants::StartCharacterIds.size() + unlocked);
}

void CheckStory(Checker& checker)
{
    // Steps of these types have to ask for exactly 1.
    const std::set<Story> onlyOnce = {Story::EQUIP_PET, Story::ADVANCEMENT, Story::TOWER_CHAR_DUNGEON,
                                      Story::BOSS_RAID_LEVELUP};
    int lastStage = 0;
    for (const StoryRow& row : checker.GetTables().GetStoryRows()) {
        const Story type = row.GetProgressType();
        const std::string location = fmt::format("Story {}", row.GetId());
        checker.RequireText(row.GetId(), location);
        CheckLine(checker, row, location);
        checker.CheckRewards(row.GetRewards(), 1, location, HasIconAndIsNoGold);
        // exchange stores the present stage and returns the one before. Steps may share a stage:
        // 5, 8, 8 passes, and a 6 after that fails.
        if (row.GetStage() < std::exchange(lastStage, row.GetStage()))
            checker.Fail(location, "its stage is lower than that of the step before");
        if (!IsUnlocked(type, row.GetStage()))
            checker.Fail(location, "{} isn't unlocked yet", EnumName(type));
        if (row.GetProgress() < 1 || (onlyOnce.contains(type) && row.GetProgress() != 1))
            checker.Fail(location, "{} can't be done {} times", EnumName(type), row.GetProgress());
        // Uses the stage of the step itself, as slots that open later don't help the player yet.
        if (type == Story::EQUIP_CHAR && row.GetProgress() > GetPartySize(row.GetStage()))
            checker.Fail(location, "the party is limited to fewer than {}", row.GetProgress());
    }
}

// --- quests and missions ---

void CheckQuestRows(Checker& checker)
{
    // Exploitable: players can repeat these without limit, by resetting a hero, losing on purpose or signing in again.
    const std::set<Quest> exploitable = {Quest::CHAR_LEVELUP, Quest::TRY_STAGE_BOSS, Quest::TRY_ADVENTURE_TOWER,
                                         Quest::TRAINING, Quest::DAILY_ACCESS};
    // Matters for daily quests only, which a new player gets from the first day. Other types may
    // count something that unlocks later.
    const std::set<Quest> lockedAtStart = {Quest::PET_SUMMON, Quest::RELIC_LEVELUP, Quest::POTENTIAL_RESET,
                                           Quest::TRAINING, Quest::REPEAT_MISSION_CLEAR};
    // Shared by all quest types, since an id may not occur in two of them.
    std::set<int> ids;
    for (const QuestType type : EnumMembers<QuestType>()) {
        const TableRows<QuestRow>& rows = checker.GetTables().GetQuestRows().Find(type);
        if (rows.empty())
            checker.Fail("Quest", "no quest of type {}", EnumName(type));
        const bool repeats = type == QuestType::REPEAT || type == QuestType::REPEAT_EVENT;
        for (const QuestRow& row : rows) {
            const Quest counts = row.GetProgressType();
            const std::string location = fmt::format("Quest {}", row.GetId());
            checker.RequireText(row.GetId(), location);
            // Daily quests have two rewards, the other types one.
            checker.CheckRewards(row.GetRewards(), type == QuestType::DAY ? 2 : 1, location,
                                 [&](const GoodsInfo& goods) {
                                     // Stage gold is refused only for repeatable quests; for the
                                     // others an icon is enough.
                                     return HasIcon(goods) && !(repeats && goods.type == GoodsType::GOLD_STAGE);
                                 });
            if (!ids.insert(row.GetId()).second)
                checker.Fail(location, "another quest has this id");
            // A number that is no member of the enum would never make progress, and a goal below 1
            // asks for nothing.
            if (std::ranges::count(EnumMembers<Quest>(), counts) == 0 || row.GetProgress() < 1)
                checker.Fail(location, "it counts nothing");
            if (repeats && exploitable.contains(counts))
                checker.Fail(location, "{} can be repeated without end", EnumName(counts));
            // This applies to all quest types, while the rule above rejects DAILY_ACCESS
            // altogether if the quest repeats.
            if (counts == Quest::DAILY_ACCESS && row.GetProgress() != 1)
                checker.Fail(location, "a day begins only once");
            if (type == QuestType::DAY && lockedAtStart.contains(counts))
                checker.Fail(location, "a new player can't do {} yet", EnumName(counts));
        }
    }
}

// Follows the missions by id from the first one. Anything after a gap is never reached here, which
// is why the end is compared with the size of the table.
void CheckMissions(Checker& checker)
{
    using Mission = MissionProgressType;
    int stageMissions = 0;
    int id = GameConstants::FirstGuideMissionId;
    // Ends at the first id without a mission, and that id is used after the loop.
    for (; const MissionRow* row = checker.GetTables().GetMission(id); ++id) {
        const std::string location = fmt::format("Mission {}", id);
        const Mission type = row->GetProgressType();
        checker.RequireText(id, location);
        // Adds 1 for each mission of this type.
        stageMissions += type == Mission::STAGE;
        // Only a STAGE mission may have a progress below 1.
        if (std::ranges::count(EnumMembers<Mission>(), type) == 0 || (row->GetProgress() < 1 && type != Mission::STAGE))
            checker.Fail(location, "it counts nothing");
        // A mission with the next id means that this one isn't the last. Players without pets
        // would be stuck before it.
        if (type == Mission::PET_SUMMON && checker.GetTables().GetMission(id + 1))
            checker.Fail(location, "new players have no pets; it has to be the last one");
    }
    const std::size_t count = checker.GetSources().GetTable("Mission").size();
    // Without a gap, the loop ends right after the last row. With a first id of 1 and the 5 ids 1,
    // 2, 4, 5, 6 it ends at 3 instead of 6, and 3 is the gap that the message names.
    if (id != GameConstants::FirstGuideMissionId + static_cast<int>(count))
        checker.Fail("Mission", "the ids have a gap at {}", id);
    if (stageMissions != 1)
        checker.Fail("Mission", "{} of them ask for a stage instead of one", stageMissions);
}

} // namespace

// Each check starts from its own state, so they can run in any order; only the steps within the
// guide and the story depend on each other.
void CheckQuests(Checker& checker)
{
    CheckGuide(checker);
    CheckStory(checker);
    CheckQuestRows(checker);
    CheckMissions(checker);
}

} // namespace lantern
