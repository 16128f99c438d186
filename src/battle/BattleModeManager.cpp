#include "battle/BattleModeManager.h"

#include "battle/BattleObserver.h"
#include "battle/BattleTypeInfo.h"
#include "battle/EnemyStats.h"
#include "battle/RoadStages.h"
#include "core/constants/Battle.h"
#include "core/constants/Party.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <utility>

namespace lantern {

namespace {
constexpr float StageEndBanner = 0.3f;  // seconds from the end of a boss fight to its banner
constexpr float StageEndSeconds = 1.3f; // and to the next stage

BattleHost& GetNullHost()
{
    static BattleHost host;
    return host;
}

BattleObserver& GetNullObserver()
{
    static BattleObserver observer;
    return observer;
}
} // namespace

BattleModeManager& BattleModeManager::Get()
{
    static BattleModeManager manager(Random::Get().NextBetween(0, std::numeric_limits<std::int64_t>::max()));
    return manager;
}

BattleModeManager::BattleModeManager(std::uint64_t seed) : m_host(&GetNullHost()), m_observer(&GetNullObserver())
{
    m_context.random.Seed(seed);
}

void BattleModeManager::SetHost(BattleHost* host)
{
    m_host = host ? host : &GetNullHost();
}

void BattleModeManager::SetObserver(BattleObserver* observer)
{
    m_observer = observer ? observer : &GetNullObserver();
}

void BattleModeManager::Reset()
{
    m_playerTeam.Clear();
    m_enemyTeam.Clear();
    SetBattle(BattleType::NONE);
    m_bHeld = false;
    m_round = 0;
    m_roundResults.clear();
    m_sleepKillCount = 0;
    m_playSeconds = 0;
    m_playMinuteSeconds = 0;
}

// Resets the state of a battle, except for the teams.
void BattleModeManager::SetBattle(BattleType type)
{
    const BattleTypeInfo& info = GetBattleTypeInfo(type);
    m_eBattleType = type;
    m_battleScore = 0;
    m_defeatedCount = 0;
    m_remainTime = info.seconds;
    m_openingTime = info.openingSeconds;
    m_stageEndTime = 0;
    m_ePending = PendingEvent::None;
    m_bEnding = false;
    m_context.touch.reset();
    m_enemyTeam.ResetSpawn();
}

void BattleModeManager::ReturnToLobby()
{
    m_enemyTeam.Clear();
    m_round = 0;
    m_roundResults.clear();
    m_bHeld = false;
    SetBattle(BattleType::LOBBY);
    m_playerTeam.FullReset();
    m_playerTeam.PlaceFormation({GetBattleTypeInfo(BattleType::LOBBY).partyX, 0, 0});
    m_observer->OnBattleChanged(BattleType::LOBBY);
}

bool BattleModeManager::IsInDungeon() const
{
    return m_eBattleType > BattleType::LOBBY_STAGE_BOSS;
}

// --- time ---

void BattleModeManager::Tick(double seconds, double unscaledSeconds)
{
    if (m_eBattleType == BattleType::NONE)
        return;
    CountPlayTime(unscaledSeconds);
    for (m_accumulator += seconds; m_accumulator >= BattleContext::StepSeconds;
         m_accumulator -= BattleContext::StepSeconds)
        Step();
}

void BattleModeManager::CountPlayTime(double seconds)
{
    for (m_playSeconds += seconds; m_playSeconds >= 1; m_playSeconds -= 1) {
        m_host->CountEvent(BattleEvent::PlayedSecond);
        if (++m_playMinuteSeconds < 60)
            continue;
        m_playMinuteSeconds = 0;
        m_host->CountEvent(BattleEvent::PlayedMinute);
    }
}

void BattleModeManager::Step()
{
    if (m_eBattleType == BattleType::NONE)
        return;
    m_playerTeam.Tick();
    m_enemyTeam.Tick();
    HitTappedUnits();
    UpdateOpening();
    UpdateCountdown();
    UpdateStageEnd();
    HandlePendingEvent();
    if (m_eBattleType == BattleType::LOBBY && !m_bHeld && m_host->IsAutoBoss())
        StartStageBoss();
}

void BattleModeManager::UpdateOpening()
{
    if (!IsOpening())
        return;
    m_openingTime -= BattleContext::StepSeconds;
    if (IsOpening())
        return;
    for (BattleUnit& unit : m_enemyTeam)
        if (unit.GetState() == AnimState::WIN)
            unit.ResetPose();
}

void BattleModeManager::UpdateCountdown()
{
    const bool bBoss = m_eBattleType == BattleType::LOBBY_STAGE_BOSS;
    if (m_eBattleType == BattleType::LOBBY || m_bEnding || (bBoss ? !IsStageBossAlive() : IsBattleHeld()))
        return;
    m_remainTime -= BattleContext::StepSeconds;
    if (m_remainTime > 0)
        return;
    if (bBoss)
        EndStageBoss(false);
    else
        EndBattle();
}

// Touch dungeon: a tap hits every enemy under the finger. Hitting a friend ends the battle.
void BattleModeManager::HitTappedUnits()
{
    const auto touch = std::exchange(m_context.touch, std::nullopt);
    if (!touch || m_eBattleType != BattleType::TOUCH_DUNGEON || m_bEnding)
        return;
    bool bHitFriend = false;
    for (BattleUnit& unit : m_enemyTeam) {
        if (!unit.IsFighting() || !unit.IsTouchedBy(*touch))
            continue;
        unit.ChangeHp(-1);
        const bool bFriend = unit.GetCharId() == GameConstants::StartCharacterIds[4];
        bHitFriend |= bFriend;
        m_observer->OnTapSound(bFriend ? "TouchDungeonHitPopo" : "TouchDungeonHit");
    }
    if (bHitFriend)
        EndBattle();
}

void BattleModeManager::HandlePendingEvent()
{
    switch (std::exchange(m_ePending, PendingEvent::None)) {
    case PendingEvent::None:
        return;
    case PendingEvent::RoundOver:
        return EndRound(false);
    case PendingEvent::GiveUp:
        return EndRound(true);
    case PendingEvent::NextGuildBoss:
        m_host->AdvanceGuildBoss();
        return PrepareBattleAsync(m_eBattleType).Forget();
    case PendingEvent::BossWon:
        return m_host->EndStageBoss(true, *m_observer);
    case PendingEvent::BossLost:
        return m_host->EndStageBoss(false, *m_observer);
    }
}

// --- stage boss ---

void BattleModeManager::StartStageBoss()
{
    if (m_eBattleType != BattleType::LOBBY || m_battleScore < GameConstants::StageBossReadyScore ||
        m_host->AreEnemiesDisabled())
        return;
    m_enemyTeam.ClearUnits(false);
    SetBattle(BattleType::LOBBY_STAGE_BOSS);
    m_playerTeam.FullReset();
    m_playerTeam.PlaceFormation({GetBattleTypeInfo(m_eBattleType).partyX, 0, 0});
    m_host->BeginStageBoss();
    m_observer->OnStageBossAppeared();
}

bool BattleModeManager::IsStageBossAlive() const
{
    return std::ranges::any_of(m_enemyTeam, [](const BattleUnit& unit) {
        return unit.GetKind() == UnitKind::STAGE_BOSS && unit.IsFighting();
    });
}

bool BattleModeManager::EndStageBoss(bool bGiveUp)
{
    if (bGiveUp)
        m_host->StopAutoBoss();
    if (m_eBattleType != BattleType::LOBBY_STAGE_BOSS || m_bEnding)
        return false;
    for (BattleUnit& unit : m_enemyTeam)
        if (unit.GetKind() == UnitKind::STAGE_BOSS && unit.IsFighting()) {
            m_observer->OnEffect(unit, "DieChar");
            unit.Kill(true);
            unit.Despawn();
        }
    m_bEnding = true;
    m_bBossWon = false;
    m_ePending = PendingEvent::BossLost;
    return true;
}

void BattleModeManager::UpdateStageEnd()
{
    if (m_eBattleType != BattleType::LOBBY_STAGE_BOSS || !m_bEnding)
        return;
    const bool bBannerShown = m_stageEndTime >= StageEndBanner;
    m_stageEndTime += BattleContext::StepSeconds;
    if (!bBannerShown && m_stageEndTime >= StageEndBanner) {
        m_battleScore = 0;
        m_defeatedCount = 0;
        m_observer->OnStageBossEnded(m_bBossWon);
    }
    if (m_stageEndTime < StageEndSeconds)
        return;
    SetBattle(BattleType::LOBBY);
    m_playerTeam.FullReset();
    if (m_host->GetStage(BattleType::LOBBY).level % RoadStages::StagesPerMap == 0)
        m_observer->OnBattleChanged(BattleType::LOBBY);
}

bool BattleModeManager::RespawnParty()
{
    const bool bLeftBoss = m_eBattleType == BattleType::LOBBY_STAGE_BOSS && EndStageBoss(true);
    m_playerTeam.RespawnTeam();
    return bLeftBoss;
}

// --- matches ---

Task<> BattleModeManager::PrepareBattleAsync(BattleType type)
{
    Task<> roundBegin = m_host->BeginRoundAsync(type, GetRound());
    const BattleTypeInfo& info = GetBattleTypeInfo(type);
    m_enemyTeam.Clear();
    SetBattle(type);
    m_bHeld = false;
    m_playerTeam.FullReset();
    const bool bAway = info.partyX == BattleTypeInfo::AwayX;
    m_playerTeam.PlaceFormation(bAway ? Vec3{info.partyX, info.partyX, info.partyX} : Vec3{info.partyX, 0, 0});
    m_observer->OnBattleChanged(type);
    co_await roundBegin;
}

void BattleModeManager::EndBattle(bool bGiveUp)
{
    if (m_bEnding || !IsInDungeon())
        return;
    m_bEnding = m_bHeld = true;
    m_playerTeam.SetStateAlive(AnimState::IDLE);
    m_enemyTeam.SetStateAlive(AnimState::IDLE);
    m_ePending = bGiveUp ? PendingEvent::GiveUp : PendingEvent::RoundOver;
}

bool BattleModeManager::IsRoundWon() const
{
    const BattleGoal& goal = GetBattleTypeInfo(m_eBattleType).goal;
    switch (goal.win) {
    case WinCondition::Never:
        return false;
    case WinCondition::Always:
        return true;
    case WinCondition::Score:
        return m_battleScore >= goal.count;
    case WinCondition::Defeated:
        return m_defeatedCount >= goal.count;
    case WinCondition::HpRatio:
        return m_playerTeam.GetHpRatio() > m_enemyTeam.GetHpRatio();
    }
    return false;
}

void BattleModeManager::EndRound(bool bGiveUp)
{
    BattleOutcome outcome{.type = m_eBattleType, .bGiveUp = bGiveUp, .score = bGiveUp ? 0 : m_battleScore};
    if (!bGiveUp) {
        const BattleGoal& goal = GetBattleTypeInfo(m_eBattleType).goal;
        m_roundResults.push_back(IsRoundWon());
        const auto wins = std::ranges::count(m_roundResults, true);
        const auto losses = std::ranges::count(m_roundResults, false);
        if (wins < goal.wins && losses < goal.losses) {
            ++m_round;
            return PrepareBattleAsync(m_eBattleType).Forget();
        }
        outcome.bWin = wins >= goal.wins;
    }
    m_enemyTeam.GetPet().Unload();
    EndMatchAsync(outcome).Forget();
}

Task<> BattleModeManager::EndMatchAsync(BattleOutcome outcome)
{
    BattleResult result{.outcome = outcome};
    const TaskScope session = Scheduler::Get().Session();
    try {
        if (!outcome.bGiveUp)
            result = co_await m_host->EndMatchAsync(outcome);
    } catch (const TaskCancelled&) { // saving failed, and the player has seen a message
        if (!session.IsCancelled())
            LeaveBattle();
        throw;
    }
    m_observer->OnBattleEnded(result);
}

void BattleModeManager::LeaveBattle()
{
    m_host->LeaveMatch({.type = m_eBattleType, .score = m_battleScore});
    ReturnToLobby();
}

std::uint64_t BattleModeManager::GetStateHash() const
{
    std::uint64_t hash = 14695981039346656037u;
    const auto add = [&](double value) { hash = (hash ^ std::bit_cast<std::uint64_t>(value)) * 1099511628211u; };
    add(ToInt(m_eBattleType));
    add(m_battleScore);
    add(m_defeatedCount);
    add(m_remainTime);
    for (const BattleTeam* team : {&m_playerTeam, &m_enemyTeam})
        for (const BattleUnit& unit : *team) {
            add(unit.GetCharId());
            add(ToInt(unit.GetState()));
            add(unit.GetHp());
            add(unit.GetPosition().x);
            add(unit.GetPosition().z);
        }
    Random random = m_context.random;
    add(random.NextFloat(0, 1));
    return hash;
}

// --- events of units ---

void BattleModeManager::AddScore(double score)
{
    m_battleScore = std::min(m_battleScore + score, std::numeric_limits<double>::max());
}

void BattleModeManager::OnUnitDie(BattleUnit& unit)
{
    if (unit.GetSide() == TeamSide::PLAYER)
        return m_observer->OnSound("DieChar");
    if (unit.GetBattleType() == m_eBattleType) {
        AddScore(1);
        ++m_sleepKillCount;
    }
    m_host->CountEvent(BattleEvent::EnemyKilled);
    if (GetBattleTypeInfo(m_eBattleType).IsDuel())
        return m_observer->OnSound("DieChar");
    if (m_eBattleType != BattleType::LOBBY_STAGE_BOSS)
        return m_host->RewardKill(m_eBattleType, *m_observer);
    if (m_bEnding || m_battleScore < GetStageBossInfo(unit.GetVariant()).count)
        return;
    m_bEnding = m_bBossWon = true;
    m_ePending = PendingEvent::BossWon;
}

void BattleModeManager::OnDeathAnimationEnd(BattleUnit& unit)
{
    const bool bHero = unit.GetSide() == TeamSide::PLAYER;
    if (bHero && m_eBattleType == BattleType::LOBBY)
        return unit.Revive();
    if (bHero || GetBattleTypeInfo(m_eBattleType).IsDuel()) {
        if (!unit.GetTeam().AllDead())
            return;
        if (m_eBattleType == BattleType::LOBBY_STAGE_BOSS)
            EndStageBoss(false);
        else
            EndBattle();
        return;
    }
    if (unit.GetBattleType() != m_eBattleType || m_bEnding)
        return;
    ++m_defeatedCount;
    const int count = GetBattleTypeInfo(m_eBattleType).goal.count;
    if (m_eBattleType == BattleType::GUILD_BOSS)
        m_ePending = PendingEvent::NextGuildBoss;
    else if (count > 0 && m_defeatedCount >= count)
        EndBattle();
}

} // namespace lantern
