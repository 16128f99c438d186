#include "battle/PlayerBattleHost.h"

#include "battle/AutoBoss.h"
#include "battle/BattleObserver.h"
#include "battle/BattleRewards.h"
#include "battle/BattleTypeInfo.h"
#include "battle/EnemyStats.h"
#include "battle/PlayerStats.h"
#include "core/GameConstants.h"
#include "core/GameDate.h"
#include "features/arena/ArenaOpponentList.h"
#include "features/arena/Duellist.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/TowerProgress.h"
#include "features/events/EventStatus.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/HotTimeState.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/RelicCollection.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/pets/PetCollection.h"
#include "features/shop/AdBuffState.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"
#include "player/shared/DungeonTable.h"
#include "player/StageRewards.h"
#include "player/UserStateFlags.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

using enum BattleType;

constexpr double FirstClearFactor = 300; // kills that a stage's boss is worth the first time

// Who counts what happens in a fight.
struct DeedCounters
{
    BattleDeed deed;
    QuestProgressKind quest = QuestProgressKind::NONE;
    GuideProgressType guide = GuideProgressType::NONE;
    MissionProgressType mission = MissionProgressType::NONE;
};
constexpr DeedCounters Deeds[] = {
    {.deed = BattleDeed::Steered, .guide = GuideProgressType::MOVE},
    {.deed = BattleDeed::SkillUsed, .guide = GuideProgressType::USE_SKILL, .mission = MissionProgressType::USE_SKILL},
    {.deed = BattleDeed::EnemyKilled,
     .quest = QuestProgressKind::MONSTER_KILL,
     .guide = GuideProgressType::MONSTER_KILL},
    {.deed = BattleDeed::PlayedSecond, .mission = MissionProgressType::GAME_PLAY_TIME},
    {.deed = BattleDeed::PlayedMinute, .quest = QuestProgressKind::GAME_PLAY_TIME},
};

// Other people's documents: a stat that is missing or makes no sense is that of an enemy of the first level.
PartyMember ReadOpponent(int slot, const ArenaUserCharEntry& entry)
{
    PartyMember member{slot, entry.GetCharId(), entry.GetCostumeId(), MakeEnemyStats(ARENA, {})};
    for (const StatType stat : EnumMembers<StatType>())
        if (std::isfinite(entry.GetStat(stat)) && entry.GetStat(stat) != 0)
            member.stats[stat] = entry.GetStat(stat);
    return member;
}

} // namespace

// --- who fights ---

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

bool PlayerBattleHost::IsPeaceful()
{
    return m_player.Guide().GetCurrent().GetId() == GameConstants::FirstGuideId;
}

BattleStage PlayerBattleHost::GetStage(BattleType type)
{
    BattleStage stage;
    const RelicCollection& relics = m_player.Relics();
    stage.weakness = {relics.SumRelicValue(RelicEffectType::MONSTER_ATK_REDUCE),
                      relics.SumRelicValue(RelicEffectType::MONSTER_DEF_REDUCE),
                      relics.SumRelicValue(RelicEffectType::MONSTER_HP_REDUCE)};
    const auto take = [&](const auto& row, int index) {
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
    const auto set = [&](std::int64_t level, int index) {
        stage.level = level;
        stage.index = index;
        stage.map = index % 4 + 1;
    };

    switch (type) {
    case LOBBY:
    case LOBBY_STAGE_BOSS:
        stage.level = m_player.Profile().GetStage();
        stage.map = static_cast<int>(stage.level / 100 % 4) + 1;
        break;
    case RELIC_DUNGEON: {
        const int index = m_player.Dungeons().GetCurrentFloorIndex(type);
        take(Tables().GetRelicDungeon(index), index);
        break;
    }
    case GOLD_DUNGEON:
    case EXP_DUNGEON:
    case TREASURE_CHAR:
    case TREASURE_PET:
    case TOTEM_DUNGEON:
    case BREAKTHROUGH_DUNGEON:
    case IFRIT_DUNGEON:
    case FIGURE_DUNGEON: {
        const int index = m_player.Dungeons().GetCurrentFloorIndex(type);
        take(Tables().GetDungeon(type, index), index);
        break;
    }
    case ADVANCEMENT:
        take(m_player.Advancement().GetCurrentRow(), m_player.Advancement().GetStep());
        break;
    case ADVENTURE:
        if (const AdventureStageRow* row = m_player.Adventure().GetAdventureRow())
            take(*row, m_player.Adventure().GetIndex());
        break;
    case TOWER:
        if (const TowerRow* row = m_player.Tower().GetTowerRow())
            take(*row, m_player.Tower().GetIndex());
        break;
    case TOWER_CHAR:
        if (const TowerCharRow* row = m_player.TowerChar().GetRow()) {
            const int floor = m_player.TowerChar().GetFloor();
            take(*row, floor);
            const std::vector<int>& heroes = m_player.Characters().GetGradeIds(GameConstants::TopRarity);
            stage.boss = heroes.at((floor + 7) % heroes.size());
        }
        break;
    case GUILD_BOSS:
        set(m_player.Guild().GetGuildBossStageValue(), m_player.Guild().GetDungeonIndex());
        stage.map = stage.index % 2 == 0 ? 6 : 3;
        break;
    case DAILY_DUNGEON:
        set(GetDailyDungeonTarget(m_player), m_player.Profile().GetDailyDungeonIndex());
        break;
    case EVENT_DUNGEON:
        set(50 * m_player.Events().GetSelectedStageCount() + 1, m_player.Events().GetSelectedStageCount());
        break;
    case BOSS_RAID:
        set(m_player.BossRaidDice().GetEnemyStage(), m_player.BossRaidDice().GetIndex());
        break;
    default:
        break;
    }
    return stage;
}

// --- what happens meanwhile ---

void PlayerBattleHost::Count(BattleDeed deed)
{
    if (deed == BattleDeed::Steered && !IsPeaceful())
        return; // only the first step of the guide asks for it
    const DeedCounters& counters = *std::ranges::find(Deeds, deed, &DeedCounters::deed);
    if (counters.quest != QuestProgressKind::NONE)
        m_player.Quests().AddQuestProgress(counters.quest, 1);
    if (counters.guide != GuideProgressType::NONE)
        m_player.Guide().AddProgress(counters.guide, 1);
    if (counters.mission != MissionProgressType::NONE)
        m_player.GuideMission().AddGuideProgress(counters.mission, 1);
    if (deed == BattleDeed::EnemyKilled)
        m_player.AdBuffs().AddExpAsync(1);
}

void PlayerBattleHost::RewardKill(BattleType type, BattleObserver& observer)
{
    const auto tell = [&](GoodsType goods, double amount) {
        if (amount > 0)
            observer.OnReward(goods, amount);
    };
    if (type == GOLD_DUNGEON || type == EXP_DUNGEON || type == BREAKTHROUGH_DUNGEON) {
        const GoodsType goods = type == GOLD_DUNGEON  ? GoodsType::GOLD
                                : type == EXP_DUNGEON ? GoodsType::EXP
                                                      : GoodsType::BREAKTHROUGH;
        const int stage = m_player.Dungeons().GetCurrentFloorIndex(type);
        return tell(goods, static_cast<double>(ComputeDungeonReward(m_player, type, stage)));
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
    Pay(rewards, observer);
}

void PlayerBattleHost::Pay(const StageRewards& rewards, BattleObserver& observer)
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

// --- the stage's boss ---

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
    Pay(rewards, observer);

    profile.SetStage(profile.GetStage() + 1);
    m_player.Guide().AddProgress(GuideProgressType::STAGE, profile.GetStageBest());
    m_player.GuideMission().AddGuideProgress(MissionProgressType::STAGE, profile.GetStageBest());
    AutoBoss(m_player).CountVictory();
    if (profile.GetStage() != profile.GetStageBest())
        return;
    m_player.Quests().AddQuestProgress(QuestProgressKind::CLEAR_STAGE_BOSS, 1);
    if (profile.GetStageBest() % 10 == 0)
        m_player.Host().SaveInBackground({});
}

// --- matches ---

Task<> PlayerBattleHost::BeginRoundAsync(BattleType type, int round)
{
    m_day = GameUtil::GetServerDateKey();
    m_week = GameUtil::GetWeekKey(0);
    switch (type) {
    case ARENA:
        m_player.ArenaOpponents().EnsureOpponent();
        m_player.Dungeons().SetDoingArena(true);
        break;
    case ARENA_GLOBAL:
        m_player.ArenaGlobalOpponents().EnsureOpponent();
        m_player.Dungeons().SetDoingArenaGlobal(true);
        if (round > 0)
            co_return;
        break;
    case GUILD_WAR:
        m_player.Guild().SetDoingGuildWarBattle(true);
        co_await RegisterGuildWarAttackAsync();
        co_return;
    default:
        co_return;
    }
    co_await m_player.Host().SaveAsync(GetSavedParts(SaveKind::DUNGEON));
}

Task<BattleResult> PlayerBattleHost::EndMatchAsync(BattleOutcome outcome)
{
    BattleResult result{.outcome = outcome, .index = GetStage(outcome.type).index};
    if (const DungeonInfo* dungeon = FindDungeonInfo(outcome.type)) {
        if (outcome.bWin || !dungeon->bPaysOnlyWins)
            co_await EndDungeonAsync(*dungeon, result);
        co_return result;
    }
    switch (outcome.type) {
    case ADVANCEMENT:
    case ADVENTURE:
    case TOWER:
    case TOWER_CHAR:
        co_await EndClimbAsync(result);
        break;
    case TRAINING:
        Report(GuideProgressType::TRAINING, StoryProgressType::TRAINING);
        m_player.Quests().AddQuestProgress(QuestProgressKind::TRAINING, 1);
        co_await EndTrackAsync(m_player.Training(), outcome.score);
        break;
    case TOUCH_DUNGEON:
        Report(GuideProgressType::NONE, StoryProgressType::TOUCH_DUNGEON);
        co_await EndTrackAsync(m_player.TouchDungeon(), outcome.score);
        break;
    case DAILY_DUNGEON:
        if (!outcome.bWin)
            break;
        m_player.Profile().SetDailyDungeonIndex(result.index + 1);
        Report(GuideProgressType::NONE, StoryProgressType::DAILY_DUNGEON);
        result.reward = GetDailyDungeonReward(m_player, 1);
        co_await GrantDailyDungeonRewardAsync(m_player, result.reward, 1);
        break;
    case BOSS_RAID:
        Report(GuideProgressType::NONE, StoryProgressType::BOSS_RAID_DUNGEON);
        if (!outcome.bWin)
            break;
        m_player.BossRaidDice().SetIndex(result.index + 1);
        result.reward = GetBossRaidReward(m_player, 1);
        co_await GrantBossRaidRewardAsync(m_player, result.reward, 1);
        break;
    case EVENT_DUNGEON:
        if (!outcome.bWin)
            break;
        m_player.Events().SetStageCount(m_player.Events().GetSelectedEvent(), result.index + 1);
        co_await m_player.Host().SaveAsync({UserPart::EVENTS, UserPart::SHOP, UserPart::PASSES});
        break;
    case GUILD_BOSS:
        co_await GrantGuildDungeonRewardAsync(m_player, 0, 0, m_week);
        break;
    case GUILD_WAR:
        co_await EndGuildWarAsync(result);
        break;
    default:
        break;
    }
    m_player.Host().RefreshDots();
    co_return result;
}

void PlayerBattleHost::Report(GuideProgressType guide, StoryProgressType story)
{
    if (guide != GuideProgressType::NONE)
        m_player.Guide().AddProgress(guide, 1);
    if (story != StoryProgressType::NONE)
        m_player.Story().AddProgress(story, 1);
}

// The dungeons of the hub: what they pay, a better best result, and a ticket.
Task<> PlayerBattleHost::EndDungeonAsync(const DungeonInfo& dungeon, BattleResult& result)
{
    const BattleType type = dungeon.type;
    const double score = result.outcome.score;
    const auto pay = [&](GoodsType goods, std::int64_t amount) {
        result.reward = amount;
        m_player.Profile().AddGoods(goods, static_cast<double>(amount));
    };
    const auto perKill = [&] {
        return ComputeDungeonReward(m_player, type, result.index) * static_cast<std::int64_t>(score);
    };
    switch (type) {
    case GOLD_DUNGEON:
        pay(GoodsType::GOLD, perKill());
        break;
    case EXP_DUNGEON:
        pay(GoodsType::EXP, perKill());
        m_player.Profile().SetExp(m_player.Profile().GetExp() + static_cast<double>(result.reward));
        break;
    case BREAKTHROUGH_DUNGEON:
        pay(GoodsType::BREAKTHROUGH, perKill());
        break;
    case WORLDBOSS:
        pay(GoodsType::WORLDBOSS_STONE, ComputeDungeonReward(m_player, type, 0, score));
        break;
    case TOTEM_DUNGEON:
        pay(GoodsType::TOTEM, Tables().GetDungeon(type, result.index).GetRewardCount());
        break;
    case IFRIT_DUNGEON:
        pay(GoodsType::IFRIT, Tables().GetDungeon(type, result.index).GetRewardCount());
        break;
    case RELIC_DUNGEON:
        AddRelicExp(m_player, result.index, 1);
        break;
    case ARENA:
    case ARENA_GLOBAL:
        result.ratingChange =
            ApplyArenaRatingChange(m_player, type, result.outcome.bWin, FindOpponent(m_player, type)->GetRating());
        pay(type == ARENA ? GoodsType::ARENA_STONE : GoodsType::ARENA_GLOBAL_STONE,
            GetArenaReward(m_player, type, result.outcome.bWin));
        m_player.Dungeons().SetDoingArena(type != ARENA && m_player.Dungeons().IsDoingArena());
        m_player.Dungeons().SetDoingArenaGlobal(type != ARENA_GLOBAL && m_player.Dungeons().IsDoingArenaGlobal());
        break;
    default:
        result.items = GrantTreasureReward(m_player, type, result.index, 1);
        break;
    }
    Report(dungeon.guide, dungeon.story);

    const bool bArena = GetBattleTypeInfo(type).IsDuel(); // whose value is the rating
    DungeonProgress& record = m_player.Dungeons().GetDungeonRecord(type);
    if (!bArena && score > record.GetValue(result.index))
        record.SetValue(result.index, score);
    record.SpendTickets(1);
    m_player.Quests().AddQuestProgress(QuestProgressKind::DUNGEON_PLAY, 1);
    m_player.Host().RefreshDots();
    co_await m_player.Host().SaveAsync(GetSavedParts(SaveKind::DUNGEON));
    if (bArena)
        co_await m_player.Host().SaveArenaEntryAsync(type);
}

// Roads that one climbs step by step: each victory opens the next one.
Task<> PlayerBattleHost::EndClimbAsync(BattleResult& result)
{
    const BattleType type = result.outcome.type;
    const bool bQuests = type == ADVENTURE || type == TOWER;
    if (bQuests)
        m_player.Quests().AddQuestProgress(QuestProgressKind::TRY_ADVENTURE_TOWER, 1);
    if (!result.outcome.bWin)
        co_return;
    if (bQuests)
        m_player.Quests().AddQuestProgress(QuestProgressKind::CLEAR_ADVENTURE_TOWER, 1);

    const int next = result.index + 1;
    UserParts parts = GetSavedParts(SaveKind::DUNGEON);
    switch (type) {
    case ADVENTURE:
        result.rewards = m_player.Adventure().GetAdventureRow()->GetRewards();
        m_player.Adventure().SetIndex(next);
        m_player.Guide().AddProgress(GuideProgressType::ADVENTURE, next);
        break;
    case TOWER:
        result.rewards = m_player.Tower().GetTowerRow()->GetRewards();
        m_player.Tower().SetIndex(next);
        m_player.Guide().AddProgress(GuideProgressType::TOWER, next);
        break;
    case TOWER_CHAR:
        result.rewards = m_player.TowerChar().GetRow()->GetRewards();
        m_player.TowerChar().SetFloor(next);
        Report(GuideProgressType::NONE, StoryProgressType::TOWER_CHAR_DUNGEON);
        break;
    default:
        result.rewards = m_player.Advancement().GetCurrentRow().GetRewards();
        m_player.Advancement().SetStep(next);
        Report(GuideProgressType::ADVANCEMENT, StoryProgressType::ADVANCEMENT);
        parts = UserPart::CHARACTERS | UserPart::ADVANCEMENT;
        break;
    }
    if (type != ADVANCEMENT)
        m_player.Profile().AddGoods(GoodsType::GOLDEN_KEY, -1);
    parts |= GrantRewards(m_player, result.rewards, RewardAddType::NONE).changed;
    m_player.Host().RecalcStats();
    co_await m_player.Host().SaveAsync(parts);
}

Task<> PlayerBattleHost::EndTrackAsync(RewardTrack& track, double score)
{
    track.SetDamageMax(std::max(track.GetDamageMax(), score));
    co_await m_player.Host().SaveAsync(GetSavedParts(SaveKind::DUNGEON));
}

void PlayerBattleHost::LeaveMatch(const BattleOutcome& outcome)
{
    if (outcome.type == ARENA)
        m_player.ArenaOpponents().RemoveFirstAndRefill();
    if (outcome.type == ARENA_GLOBAL)
        m_player.ArenaGlobalOpponents().RemoveFirstAndRefill();

    // A good moment to ask what the player thinks of the game.
    UserStateFlags& flags = m_player.StateFlags();
    if (outcome.type != TREASURE_CHAR || outcome.score < GameConstants::ReviewOfferMinValue ||
        flags.IsReviewReceived() || flags.GetReviewCount() > 2)
        return;
    flags.SetReviewCount(flags.GetReviewCount() + 1);
    m_player.Host().OpenScreen(PopupId::UIPopupReview);
    m_player.Host().SaveInBackground(UserPart::ONCE);
}

// --- the guild ---

void PlayerBattleHost::RaiseGuildBoss()
{
    m_player.Guild().SetDungeonIndex(m_player.Guild().GetDungeonIndex() + 1);
}

// The place that is attacked may have changed hands since the player chose it.
GuildWarMember* PlayerBattleHost::FindGuildWarTarget()
{
    GuildWarOpponent& opponent = m_player.GuildWar().GetOpponent();
    const GuildWarMember& chosen = opponent.GetTarget();
    const GuildWarMember* member = opponent.GetMemberAt(chosen.GetNodeIndex());
    if (!member || member->GetNickName() != chosen.GetNickName())
        return nullptr;
    opponent.SetTarget(*member);
    return &opponent.GetTarget();
}

Task<> PlayerBattleHost::RegisterGuildWarAttackAsync()
{
    co_await m_player.Host().LoadGuildAsync();
    if (GuildWarMember* target = FindGuildWarTarget()) {
        target->SetDoingBattle(target->GetDoingBattle() + 1);
        target->SetDoingBattleTime(GameUtil::GetServerTimeSeconds());
    }
    co_await m_player.Host().SaveGuildMemberAsync(true);
}

Task<> PlayerBattleHost::EndGuildWarAsync(BattleResult& result)
{
    const bool bWin = result.outcome.bWin;
    GuildWarService& war = m_player.GuildWar();
    m_player.Guild().SetDoingGuildWarBattle(false);
    const auto points = GuildWarOpponent::GetPositionPoints(war.GetOpponent().GetTarget().GetNodeIndex());
    result.reward = bWin ? points : static_cast<std::int64_t>(std::nearbyint(static_cast<float>(points) * 0.5f));

    co_await m_player.Host().LoadGuildAsync();
    m_player.Profile().AddGoods(GoodsType::GUILD_COIN, static_cast<double>(result.reward));
    m_player.Profile().AddGoods(GoodsType::GUILD_SEAL, static_cast<double>(result.reward));
    m_player.Profile().AddGoods(GoodsType::GUILD_DUNGEON_WAR_TICKET, -1);
    GuildWarMember* target = m_day == GameUtil::GetServerDateKey() ? FindGuildWarTarget() : nullptr;
    if (target) {
        AddGuildRating(m_player, result.reward);
        target->SetWin(bWin);
        target->SetDoingBattle(target->GetDoingBattle() - 1);
        target->SetDoingBattleTime(0);
        if (bWin)
            target->SetHp(0);
        war.GetOpponent().UpdateTodayBonus();
    }
    co_await m_player.Host().SaveGuildMemberAsync(target != nullptr);
}

} // namespace lantern
