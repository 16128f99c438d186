// Guide, story, quests and missions: everything that they ask for must be possible when they ask for it.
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

bool HasIconAndIsNoGold(const GoodsInfo& goods)
{
    return HasIcon(goods) && goods.type != GoodsType::GOLD;
}

// A line of a dialogue and the portrait of who says it.
template <class Row>
void CheckLine(Checker& checker, const Row& row, const std::string& place)
{
    constexpr int PortraitCount = 6;
    if (row.GetStoryText() != 0)
        checker.NeedText(row.GetStoryText(), place);
    if (row.GetStoryImage() < 0 || row.GetStoryImage() > PortraitCount ||
        (row.GetStoryText() != 0) != (row.GetStoryImage() != 0))
        checker.Fail(place, "a line needs a portrait from 1 to {}, and the other way round", PortraitCount);
}

// --- the guide ---

// Walks through the guide with nothing but what it pays.
class GuideWalk
{
public:
    explicit GuideWalk(Checker& checker) : m_checker(checker) {}

    void Take(const GuideRow& row)
    {
        const Guide type = row.GetProgressType();
        const int goal = row.GetProgress();
        m_place = fmt::format("Guide {}", row.GetId());
        if (type == Guide::CHAR_SUMMON)
            m_summons += goal;
        if (type == Guide::STAGE)
            m_stage = goal;
        Pay(type, goal);
        if (const char* fault = FindFault(type, goal))
            m_checker.Fail(m_place, "{} {}: {}", EnumName(type), goal, fault);
        m_reached[type] = type == Guide::CHAR_LEVEL_RESET ? 0 : goal;
        if (type == Guide::CHAR_LEVEL_RESET)
            m_reached[Guide::CHAR_LEVELUP] = 0;
        if (!row.GetRewards().empty())
            m_purse[row.GetRewards()[0].GetGoodsType()] += row.GetRewards()[0].GetMaxCount();
    }

private:
    void Spend(GoodsType goods, std::int64_t amount)
    {
        if (m_purse[goods] < amount)
            m_checker.Fail(m_place, "it needs {} {}, and the guide has left {}", amount, GetGoodsInfo(goods).key,
                           m_purse[goods]);
        m_purse[goods] -= amount;
    }

    void Pay(Guide type, int goal)
    {
        constexpr int SummonCost = 100;
        constexpr int StonesOfABossFight = 888; // the least that a fight pays
        switch (type) {
        case Guide::CHAR_SUMMON:
            return Spend(GoodsType::CRYSTAL, std::int64_t(SummonCost) * goal);
        case Guide::CLOVER_SUMMON:
            return Spend(GoodsType::CLOVER_DROP, std::int64_t(GameConstants::CloverDrawCost) * goal);
        case Guide::GOLD_DUNGEON:
            return Spend(GoodsType::GOLD_TICKET, goal);
        case Guide::EXP_DUNGEON:
            return Spend(GoodsType::EXP_TICKET, goal);
        case Guide::WORLDBOSS_DUNGEON:
            m_purse[GoodsType::WORLDBOSS_STONE] += std::int64_t(StonesOfABossFight) * goal;
            return Spend(GoodsType::WORLDBOSS_TICKET, goal);
        case Guide::ADVENTURE:
        case Guide::TOWER:
            return Spend(GoodsType::GOLDEN_KEY, goal - m_reached[type]);
        case Guide::WORLDBOSS_GOLD:
        case Guide::WORLDBOSS_EXP:
            for (int level = m_reached[type] + 1; level <= goal; ++level)
                Spend(GoodsType::WORLDBOSS_STONE, std::max(1, level / 5));
            return;
        default:
            return;
        }
    }

    const char* FindFault(Guide type, int goal)
    {
        const TableManager& tables = m_checker.GetTables();
        switch (type) {
        case Guide::ADVENTURE: {
            const AdventureStageRow* stage = tables.GetAdventureStage(goal - 1);
            return stage && stage->GetStage() <= m_stage ? nullptr : "its enemies are too strong";
        }
        case Guide::TOWER: {
            const TowerRow* floor = tables.GetTower(goal - 1);
            return floor && floor->GetStage() <= m_stage ? nullptr : "its enemies are too strong";
        }
        case Guide::GROW_ATTACK_LEVEL:
            return goal > 100 ? "a new player has 100 level points" : nullptr;
        case Guide::CHAR_LEVELUP:
            return goal > 50 ? "out of reach" : nullptr;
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
            return goal > 1 ? "only once is sure" : nullptr;
        case Guide::CHAR_LEVEL_RESET:
            return m_reached[Guide::CHAR_LEVELUP] == 0 ? "there is nothing to reset" : nullptr;
        case Guide::CHAR_TRANSCEND:
            return CountCommonCards() < tables.GetTranscendCost(0, 0) ? "players don't have enough cards yet" : nullptr;
        case Guide::CHAR_SUMMON_PICKUP: {
            const auto& banners = tables.GetSummonPickUps(SummonType::CHAR);
            const bool open = std::ranges::any_of(
                banners, [](const SummonPickUpRow* banner) { return banner->GetId() != 1 && banner->GetDate() == 0; });
            return open ? nullptr : "no featured banner is open for good";
        }
        default:
            return EnumName(type).empty() || type == Guide::NONE ? "nothing counts that" : nullptr;
        }
    }

    // Cards of each common hero after all summons so far.
    double CountCommonCards() const
    {
        const TableManager& tables = m_checker.GetTables();
        const auto heroes = std::ranges::count_if(
            tables.GetCharacters(), [](const CharacterRow& row) { return row.IsPlayer() && row.GetRarity() == 0; });
        return m_summons * tables.GetSummonRate(1).GetRates().at(0) / 100 / static_cast<double>(heroes);
    }

    Checker& m_checker;
    std::string m_place;
    std::map<GoodsType, std::int64_t> m_purse = {
        {GoodsType::GOLD_TICKET, 6}, {GoodsType::EXP_TICKET, 6}, {GoodsType::WORLDBOSS_TICKET, 6}};
    std::map<Guide, int> m_reached;
    int m_stage = 1;
    int m_summons = 0;
};

void CheckGuide(Checker& checker)
{
    const TableManager& tables = checker.GetTables();
    const std::size_t count = checker.GetSources().GetTable("Guide").size();
    if (count != GameConstants::GuideEndId - GameConstants::FirstGuideId + 1)
        checker.Fail("Guide", "{} rows instead of 81 steps and one that ends them", count);
    if (tables.GetGuide(GameConstants::FirstGuideId).GetProgressType() != Guide::MOVE)
        checker.Fail("Guide", "the first step is not MOVE");
    GuideWalk walk(checker);
    for (int id = GameConstants::FirstGuideId; id < GameConstants::GuideEndId; ++id) {
        const GuideRow& row = tables.GetGuide(id);
        const std::string place = fmt::format("Guide {}", id);
        checker.NeedText(id, place);
        CheckLine(checker, row, place);
        checker.NeedRewards(row.GetRewards(), 1, place, HasIconAndIsNoGold);
        walk.Take(row);
    }
}

// --- the story ---

// The best stage that opens what a step asks for, beside dungeons: those say it themselves.
const std::map<Story, int> StoryOpens = {{Story::DAILY_DUNGEON, GameConstants::DailyDungeonUnlockStage},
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

bool IsOpen(Story type, int stage)
{
    const auto dungeon = std::ranges::find(GetDungeonInfos(), type, &DungeonInfo::story);
    if (type != Story::NONE && dungeon != GetDungeonInfos().end())
        return stage >= dungeon->unlockStage;
    const auto opens = StoryOpens.find(type);
    return opens != StoryOpens.end() && stage >= opens->second;
}

// Places of the party at a best stage.
int CountPartyPlaces(int stage)
{
    const auto& opens = GameConstants::SlotUnlockStages;
    const auto open = std::ranges::upper_bound(opens, stage) - opens.begin();
    return static_cast<int>(GameConstants::StartCharacterIds.size() + open);
}

void CheckStory(Checker& checker)
{
    const std::set<Story> onlyOnce = {Story::EQUIP_PET, Story::ADVANCEMENT, Story::TOWER_CHAR_DUNGEON,
                                      Story::BOSS_RAID_LEVELUP};
    int lastStage = 0;
    for (const StoryRow& row : checker.GetTables().GetStoryRows()) {
        const Story type = row.GetProgressType();
        const std::string place = fmt::format("Story {}", row.GetId());
        checker.NeedText(row.GetId(), place);
        CheckLine(checker, row, place);
        checker.NeedRewards(row.GetRewards(), 1, place, HasIconAndIsNoGold);
        if (row.GetStage() < std::exchange(lastStage, row.GetStage()))
            checker.Fail(place, "it is due before the step that comes first");
        if (!IsOpen(type, row.GetStage()))
            checker.Fail(place, "{} is asked for before it opens", EnumName(type));
        if (row.GetProgress() < 1 || (onlyOnce.contains(type) && row.GetProgress() != 1))
            checker.Fail(place, "{} can't be done {} times", EnumName(type), row.GetProgress());
        if (type == Story::EQUIP_CHAR && row.GetProgress() > CountPartyPlaces(row.GetStage()))
            checker.Fail(place, "the party has no place for {}", row.GetProgress());
    }
}

// --- quests and missions ---

void CheckQuestRows(Checker& checker)
{
    // Players can repeat these without limit, by resetting a hero, losing on purpose or signing in again.
    const std::set<Quest> endless = {Quest::CHAR_LEVELUP, Quest::TRY_STAGE_BOSS, Quest::TRY_ADVENTURE_TOWER,
                                     Quest::TRAINING, Quest::DAILY_ACCESS};
    const std::set<Quest> lateOnes = {Quest::PET_SUMMON, Quest::RELIC_LEVELUP, Quest::POTENTIAL_RESET, Quest::TRAINING,
                                      Quest::REPEAT_MISSION_CLEAR};
    std::set<int> ids;
    for (const QuestType type : EnumMembers<QuestType>()) {
        const TableRows<QuestRow>& rows = checker.GetTables().GetQuestRows().Find(type);
        if (rows.empty())
            checker.Fail("Quest", "no quest of type {}", EnumName(type));
        const bool repeats = type == QuestType::REPEAT || type == QuestType::REPEAT_EVENT;
        for (const QuestRow& row : rows) {
            const Quest counts = row.GetProgressType();
            const std::string place = fmt::format("Quest {}", row.GetId());
            checker.NeedText(row.GetId(), place);
            checker.NeedRewards(row.GetRewards(), type == QuestType::DAY ? 2 : 1, place, [&](const GoodsInfo& goods) {
                return HasIcon(goods) && !(repeats && goods.type == GoodsType::GOLD_STAGE);
            });
            if (!ids.insert(row.GetId()).second)
                checker.Fail(place, "another quest has this id");
            if (std::ranges::count(EnumMembers<Quest>(), counts) == 0 || row.GetProgress() < 1)
                checker.Fail(place, "it counts nothing");
            if (repeats && endless.contains(counts))
                checker.Fail(place, "{} can be repeated without end", EnumName(counts));
            if (counts == Quest::DAILY_ACCESS && row.GetProgress() != 1)
                checker.Fail(place, "a day begins only once");
            if (type == QuestType::DAY && lateOnes.contains(counts))
                checker.Fail(place, "a new player can't do {} yet", EnumName(counts));
        }
    }
}

void CheckMissions(Checker& checker)
{
    using Mission = MissionProgressType;
    int stageMissions = 0;
    int id = GameConstants::FirstGuideMissionId;
    for (; const MissionRow* row = checker.GetTables().GetMission(id); ++id) {
        const std::string place = fmt::format("Mission {}", id);
        const Mission type = row->GetProgressType();
        checker.NeedText(id, place);
        stageMissions += type == Mission::STAGE;
        if (std::ranges::count(EnumMembers<Mission>(), type) == 0 || (row->GetProgress() < 1 && type != Mission::STAGE))
            checker.Fail(place, "it counts nothing");
        if (type == Mission::PET_SUMMON && checker.GetTables().GetMission(id + 1))
            checker.Fail(place, "new players have no pets; it has to be the last one");
    }
    const std::size_t count = checker.GetSources().GetTable("Mission").size();
    if (id != GameConstants::FirstGuideMissionId + static_cast<int>(count))
        checker.Fail("Mission", "the ids have a gap at {}", id);
    if (stageMissions != 1)
        checker.Fail("Mission", "{} of them ask for a stage instead of one", stageMissions);
}

} // namespace

void CheckQuests(Checker& checker)
{
    CheckGuide(checker);
    CheckStory(checker);
    CheckQuestRows(checker);
    CheckMissions(checker);
}

} // namespace lantern
