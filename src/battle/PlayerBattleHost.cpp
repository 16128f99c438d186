#include "battle/PlayerBattleHost.h"

#include "battle/AutoBoss.h"
#include "battle/BattleObserver.h"
#include "battle/BattleRewards.h"
#include "battle/EnemyStats.h"
#include "battle/PlayerStats.h"
#include "battle/RoadStages.h"
#include "core/DungeonTable.h"
#include "features/arena/ArenaPlayer.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/TowerProgress.h"
#include "features/events/EventStatus.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/HotTimeState.h"
#include "features/events/QuestProgressBook.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/RelicCollection.h"
#include "features/guild/GuildMembership.h"
#include "features/pets/PetCollection.h"
#include "features/shop/AdBuffState.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/StageRewards.h"
#include "player/UserStateFlags.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

namespace {

using enum BattleType;

constexpr double FirstClearFactor = 300; // for the rewards of a stage boss at the first victory

// Progress counters that a battle event increments.
struct EventCounters
{
    QuestProgressKind quest = QuestProgressKind::NONE;
    GuideProgressType guide = GuideProgressType::NONE;
    MissionProgressType mission = MissionProgressType::NONE;
};
EventCounters GetCounters(BattleEvent event)
{
    switch (event) {
    case BattleEvent::PartySteered:
        return {.guide = GuideProgressType::MOVE};
    case BattleEvent::SkillUsed:
        return {.guide = GuideProgressType::USE_SKILL, .mission = MissionProgressType::USE_SKILL};
    case BattleEvent::EnemyKilled:
        return {.quest = QuestProgressKind::MONSTER_KILL, .guide = GuideProgressType::MONSTER_KILL};
    case BattleEvent::PlayedSecond:
        return {.mission = MissionProgressType::GAME_PLAY_TIME};
    case BattleEvent::PlayedMinute:
        return {.quest = QuestProgressKind::GAME_PLAY_TIME};
    }
    return {};
}

// Validates an opponent from another player's document: enemies of level 1 supply missing and invalid stats.
PartyMember ReadOpponent(int slot, const ArenaUserCharEntry& entry)
{
    constexpr double MaxStat = 1e300; // the sum of a party is still finite
    PartyMember member{slot, entry.GetCharId(), entry.GetCostumeId(), MakeEnemyStats(ARENA, {})};
    for (const StatType stat : EnumMembers<StatType>())
        if (entry.GetStat(stat) > 0)
            member.stats[stat] = std::min(entry.GetStat(stat), MaxStat);
    return member;
}

} // namespace

// --- parties ---

const Deck& PlayerBattleHost::GetDeck(BattleType type, int round) const
{
    if (type == ARENA_GLOBAL)
        return m_player.ArenaGlobalDeck().GetDeck(round);
    if (type == BOSS_RAID)
        return m_player.BossRaidDeck().GetDeck(round);
    return m_player.Characters().GetCurrentDeck();
}

std::vector<PartyMember> PlayerBattleHost::GetParty(TeamSide side, BattleType type, int round)
{
    if (side == TeamSide::ENEMY)
        return GetOpponents(type, round);
    std::vector<PartyMember> party;
    const Deck::Slots& slots = GetDeck(type, round).GetSlots();
    for (int slot = 0; slot < static_cast<int>(slots.size()); ++slot)
        if (const OwnedCharacter* hero = slots[slot] > 0 ? m_player.Characters().GetCharacter(slots[slot]) : nullptr)
            party.push_back({slot, hero->GetId(), hero->GetCostumeId(), CalcPlayerStats(m_player, hero->GetId())});
    return party;
}

int PlayerBattleHost::GetMainChar(BattleType type, int round)
{
    return GetDeck(type, round).GetMainChar();
}

std::vector<PartyMember> PlayerBattleHost::GetOpponents(BattleType type, int round)
{
    std::vector<PartyMember> party;
    if (const ArenaUserEntry* opponent = FindOpponent(m_player, type)) {
        const ArenaUserEntry::Team& team = opponent->GetTeam(type == ARENA_GLOBAL ? round : 0);
        for (int slot = 0; slot < static_cast<int>(team.size()); ++slot)
            if (Tables().GetCharacters().Find(team[slot].GetCharId()))
                party.push_back(ReadOpponent(slot, team[slot]));
    } else if (type == ADVANCEMENT) {
        const auto& ids = m_player.Advancement().GetCurrentRow().GetCharIds();
        for (int slot = 0; slot < static_cast<int>(ids.size()); ++slot)
            if (ids[slot] > 0)
                party.push_back({slot, ids[slot], 0, MakeEnemyStats(type, GetStage(type))});
    }
    return party;
}

int PlayerBattleHost::GetPetId(TeamSide side, BattleType type)
{
    if (side == TeamSide::PLAYER)
        return m_player.Pets().GetEquippedPetId();
    const ArenaUserEntry* opponent = FindOpponent(m_player, type);
    return opponent ? opponent->GetEquipPetId() : 0;
}

StatBlock PlayerBattleHost::CalcStats(int charId)
{
    return CalcPlayerStats(m_player, charId);
}

bool PlayerBattleHost::AreEnemiesDisabled()
{
    return m_player.Guide().IsAtFirstStep();
}

BattleStage PlayerBattleHost::GetStage(BattleType type)
{
    BattleStage stage;
    const RelicCollection& relics = m_player.Relics();
    stage.weakness = {relics.SumRelicValue(RelicEffectType::MONSTER_ATK_REDUCE),
                      relics.SumRelicValue(RelicEffectType::MONSTER_DEF_REDUCE),
                      relics.SumRelicValue(RelicEffectType::MONSTER_HP_REDUCE)};
    const auto setRow = [&](const auto& row, int index) {
        stage.index = index;
        stage.level = row.GetStage();
        if constexpr (requires { row.GetMonster1(); }) {
            stage.monster1 = row.GetMonster1();
            stage.monster2 = row.GetMonster2();
        }
        if constexpr (requires { row.GetBoss(); })
            stage.boss = row.GetBoss();
        if constexpr (requires { row.GetMap(); })
            stage.map = row.GetMap();
    };
    const auto setLevel = [&](std::int64_t level, int index) {
        stage.level = level;
        stage.index = index;
        stage.map = index % 4 + 1;
    };

    switch (type) {
    case LOBBY:
    case LOBBY_STAGE_BOSS:
        stage.level = m_player.Profile().GetStage();
        stage.map = RoadStages::GetMapIndex(stage.level) + 1;
        break;
    case RELIC_DUNGEON:
        setRow(Tables().GetRelicDungeon(m_player.Dungeons().GetCurrentFloorIndex(type)),
               m_player.Dungeons().GetCurrentFloorIndex(type));
        break;
    case ADVANCEMENT:
        setRow(m_player.Advancement().GetCurrentRow(), m_player.Advancement().GetStep());
        break;
    case ADVENTURE:
        if (const AdventureStageRow* row = m_player.Adventure().GetAdventureRow())
            setRow(*row, m_player.Adventure().GetIndex());
        break;
    case TOWER:
        if (const TowerRow* row = m_player.Tower().GetTowerRow())
            setRow(*row, m_player.Tower().GetIndex());
        break;
    case TOWER_CHAR:
        if (const TowerCharRow* row = m_player.TowerChar().GetRow()) {
            const int floor = m_player.TowerChar().GetFloor();
            setRow(*row, floor);
            stage.boss = m_player.TowerChar().GetBoss(floor);
        }
        break;
    case GUILD_BOSS:
        setLevel(m_player.Guild().GetGuildBossStageValue(), m_player.Guild().GetDungeonIndex());
        stage.map = stage.index % 2 == 0 ? 6 : 3;
        break;
    case DAILY_DUNGEON:
        setLevel(GetDailyDungeonTarget(m_player), m_player.Profile().GetDailyDungeonIndex());
        break;
    case EVENT_DUNGEON:
        setLevel(50 * m_player.Events().GetSelectedStageCount() + 1, m_player.Events().GetSelectedStageCount());
        break;
    case BOSS_RAID:
        setLevel(m_player.BossRaidDice().GetEnemyStage(), m_player.BossRaidDice().GetIndex());
        break;
    default:
        if (Tables().GetDungeonStageCount(type) > 0) {
            const int index = m_player.Dungeons().GetCurrentFloorIndex(type);
            setRow(Tables().GetDungeon(type, index), index);
        }
    }
    return stage;
}

// --- events ---

void PlayerBattleHost::CountEvent(BattleEvent event)
{
    if (event == BattleEvent::PartySteered && !AreEnemiesDisabled())
        return; // only the first step of the guide counts it
    const EventCounters counters = GetCounters(event);
    if (counters.quest != QuestProgressKind::NONE)
        m_player.Quests().AddQuestProgress(counters.quest, 1);
    if (counters.guide != GuideProgressType::NONE)
        m_player.Guide().AddProgress(counters.guide, 1);
    if (counters.mission != MissionProgressType::NONE)
        m_player.GuideMission().AddGuideProgress(counters.mission, 1);
    if (event == BattleEvent::EnemyKilled)
        m_player.AdBuffs().AddExpAsync(1);
}

void PlayerBattleHost::RewardKill(BattleType type, BattleObserver& observer)
{
    const auto report = [&](GoodsType goods, double amount) {
        if (amount > 0)
            observer.OnReward(goods, amount);
    };
    const DungeonInfo* dungeon = FindDungeonInfo(type);
    if (dungeon && dungeon->rewardRule == DungeonRewardRule::Kills) {
        const int stage = m_player.Dungeons().GetCurrentFloorIndex(type);
        return report(dungeon->reward, static_cast<double>(ComputeDungeonReward(m_player, type, stage)));
    }
    if (type != LOBBY)
        return;

    StageRewards rewards = ComputeStageRewards(m_player, 1, m_player.Profile().GetStage());
    HotTimeState& hotTime = m_player.HotTime();
    if (hotTime.GetMonsterKill() < hotTime.GetBoostLimit()) {
        hotTime.SetMonsterKill(hotTime.GetMonsterKill() + 1);
        rewards.gold *= 2;
        rewards.exp *= 2;
        m_player.Host().RefreshLobby(LobbyPart::HOT_TIME);
    }
    GrantRewards(rewards, observer);
}

void PlayerBattleHost::GrantRewards(const StageRewards& rewards, BattleObserver& observer)
{
    PlayerProfile& profile = m_player.Profile();
    profile.SetExp(profile.GetExp() + rewards.exp);
    const std::pair<GoodsType, double> amounts[] = {{GoodsType::GOLD, rewards.gold},
                                                    {GoodsType::CRYSTAL, rewards.crystal},
                                                    {GoodsType::EXP, rewards.exp},
                                                    {GoodsType::CLOVER_DROP, rewards.cloverDrop}};
    for (const auto& [goods, amount] : amounts)
        if (amount > 0) {
            profile.AddGoods(goods, amount);
            observer.OnReward(goods, amount);
        }
}

// --- stage boss ---

bool PlayerBattleHost::IsAutoBoss()
{
    return m_player.StateFlags().IsAutoBoss();
}

void PlayerBattleHost::StopAutoBoss()
{
    AutoBoss(m_player).Stop();
}

void PlayerBattleHost::BeginStageBoss()
{
    UserStateFlags& flags = m_player.StateFlags();
    flags.SetBossAttemptCount(flags.GetBossAttemptCount() + 1);
}

void PlayerBattleHost::EndStageBoss(bool bClear, BattleObserver& observer)
{
    m_player.Guide().AddProgress(GuideProgressType::BOSS_TRY, 1);
    m_player.Quests().AddQuestProgress(QuestProgressKind::TRY_STAGE_BOSS, 1);
    if (!bClear)
        return AutoBoss(m_player).CountDefeat();

    PlayerProfile& profile = m_player.Profile();
    StageRewards rewards = ComputeStageIncome(m_player, 1, profile.GetStage());
    if (profile.GetStage() == profile.GetStageBest()) {
        rewards.gold *= FirstClearFactor;
        rewards.exp *= FirstClearFactor;
    }
    GrantRewards(rewards, observer);

    profile.SetStage(profile.GetStage() + 1);
    m_player.Guide().AddProgress(GuideProgressType::STAGE, profile.GetStageBest());
    m_player.GuideMission().AddGuideProgress(MissionProgressType::STAGE, profile.GetStageBest());
    AutoBoss(m_player).CountVictory();
    if (profile.GetStage() != profile.GetStageBest())
        return;
    m_player.Quests().AddQuestProgress(QuestProgressKind::CLEAR_STAGE_BOSS, 1);
    if (profile.GetStageBest() % 10 == 0)
        m_player.Host().SaveInBackground();
}

// --- matches ---

Task<BattleResult> PlayerBattleHost::EndMatchAsync(BattleOutcome outcome)
{
    return m_match.EndAsync(outcome, GetStage(outcome.type).index);
}

} // namespace lantern
