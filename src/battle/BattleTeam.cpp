/*
 * Runs one side of a battle with a fixed set of units that are reused: RespawnTeam and SpawnBombs
 * fill them, and ClearUnits empties them. Each step picks the leader, then moves the units, the
 * pet and, for enemies, the spawner. Heroes and their stats come from the host, while random
 * numbers come from the context that both teams share, so the order of draws affects the whole
 * simulation.
 */
#include "battle/BattleTeam.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleObserver.h"
#include "battle/EnemyStats.h"
#include "core/constants/Battle.h"
#include "core/constants/Party.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

using namespace GameConstants;

namespace {
constexpr float MinDistance = 0.5f; // units that are closer are separated
constexpr float SeparationSpeed = 6;
constexpr int BombId = 43211;
constexpr int BombShieldSkill = 24051;
} // namespace

BattleTeam::BattleTeam(BattleModeManager& battle, TeamSide side) : m_battle(battle), m_eSide(side)
{
    const int count = side == TeamSide::PLAYER ? TeamUnitCount : StageMonsterCount;
    for (int index = 0; index < count; ++index)
        m_units.emplace_back(*this, index);
    // The leader points into m_units and is set from the start, so other code can use it without a
    // null check. ChooseLeader only ever replaces it with another unit of the list.
    m_leader = &m_units.front();
}

BattleTeam& BattleTeam::GetOpponent() const
{
    return m_battle.GetTeam(m_eSide == TeamSide::PLAYER ? TeamSide::ENEMY : TeamSide::PLAYER);
}

void BattleTeam::Tick()
{
    // The leader must be current before the units are separated and the pet moves, since both
    // depend on it. The pet follows after the units, to see their new positions.
    ChooseLeader();
    for (BattleUnit& unit : m_units)
        if (unit.IsSpawned())
            unit.Tick();
    m_pet.Tick();
    SeparateUnits();
    if (m_eSide == TeamSide::ENEMY)
        m_spawner.Tick();
}

// The leader is the deck's main hero, or after its death the first living unit. In the lobby, heroes revive at once.
void BattleTeam::ChooseLeader()
{
    // The enemy team keeps its first unit as leader.
    if (m_eSide == TeamSide::ENEMY)
        return;
    const int mainChar = m_battle.GetHost().GetMainChar(m_battle.GetBattleType(), m_battle.GetRound());
    for (BattleUnit& unit : m_units)
        if (unit.GetCharId() > 0 && unit.GetCharId() == mainChar) {
            // This runs in each step, so the main hero takes the lead back if it is alive again.
            // If no unit matches, the previous leader stays for the check below.
            m_leader = &unit;
            break;
        }
    if (m_battle.GetBattleType() == BattleType::LOBBY || !m_leader->IsDead())
        return;
    const auto alive = std::ranges::find_if_not(m_units, &BattleUnit::IsDead);
    // With no one alive the first unit leads, so that the pointer stays valid.
    m_leader = alive != m_units.end() ? &*alive : &m_units.front();
}

// Separates units that are too close to each other. Only the later one of each pair moves.
void BattleTeam::SeparateUnits()
{
    // While the joystick is in use, neither team is separated.
    if (m_battle.GetContext().joystick != Vec2{})
        return;
    for (auto unit = m_units.begin(); unit != m_units.end(); ++unit) {
        if (!unit->IsFighting() || !unit->CanAct() || &*unit == m_leader)
            continue;
        // Compares with earlier units only, so of two crowded units the first stays put and they
        // don't both jump apart. The leader never yields, whatever its place in the list.
        const bool bCrowded = std::any_of(m_units.begin(), unit, [&](const BattleUnit& other) {
            return other.IsFighting() && unit->DistanceTo(other) < MinDistance;
        });
        if (!bCrowded)
            continue;
        const Vec3 forward = unit->GetForward();
        // Steps aside or backwards at random: a unit that faces {1, 0, 0} moves along {0, 0, -1}
        // or {-1, 0, 0}.
        const Vec3 direction =
            m_battle.GetContext().random.NextInt(0, 2) == 0 ? Vec3{forward.z, 0, -forward.x} : forward * -1;
        unit->MoveTo(unit->GetPosition() + direction * (SeparationSpeed * BattleContext::StepSeconds));
    }
}

// --- team ---

void BattleTeam::RespawnTeam()
{
    // The units are about to be reused for other heroes, so the opponents must also drop their
    // targets, which may refer to the old ones.
    ClearUnits(true);
    for (BattleUnit& enemy : GetOpponent())
        enemy.ClearTarget();
    BattleHost& host = m_battle.GetHost();
    auto unit = m_units.begin();
    for (const PartyMember& member : host.GetParty(m_eSide, m_battle.GetBattleType(), m_battle.GetRound())) {
        // Empty places in the party are skipped without using up a unit. With slots 0 and 2
        // filled, the first two units are taken but keep slots 0 and 2, so a unit's index isn't
        // its slot. Members beyond the number of units are ignored.
        if (member.charId <= 0 || unit == m_units.end())
            continue;
        unit->Init(member.charId, member.costumeId);
        unit->SetStats(member.stats, true);
        unit->SetSlot(member.slot);
        unit->Spawn(FormationPositions[member.slot], {0, 0, -1});
        ++unit;
    }
    // Needs the new heroes in place; observers are told last, when the team is complete.
    ChooseLeader();
    m_battle.GetObserver().OnPartyChanged();
}

void BattleTeam::FullReset()
{
    // The pet comes last because it snaps to the leader, who must have been chosen and spawned by
    // then.
    RespawnTeam();
    for (BattleUnit& unit : m_units)
        unit.ResetCooldowns();
    m_pet.Reset(true);
}

void BattleTeam::PlaceFormation(const Vec3& offset)
{
    for (BattleUnit& unit : m_units)
        if (unit.GetCharId() > 0) {
            unit.JumpTo(offset + FormationPositions[unit.GetSlot()]);
            unit.SetForward({1, 0, 0});
        }
    // Without this the pet would have to run after the moved team.
    m_pet.SnapToLeader();
}

void BattleTeam::ClearUnits(bool bAtOnce)
{
    for (BattleUnit& unit : m_units) {
        unit.Kill(true);
        // Otherwise the killed units aren't despawned here.
        if (bAtOnce)
            unit.Despawn();
        unit.RemoveCharacter();
    }
}

void BattleTeam::Clear()
{
    ClearUnits(true);
    m_pet.Unload();
}

// Spawns bombs on the team's free units. Later stages have more and stronger ones.
void BattleTeam::SpawnBombs()
{
    const BattleType type = m_battle.GetBattleType();
    const BattleStage stage = m_battle.GetHost().GetStage(type);
    Random& random = m_battle.GetContext().random;
    // Stage index 0 gives one bomb, index 3 gives two, and from index 8 on there are five. Fewer
    // appear if not enough units are free.
    int left = std::min(stage.index / 2 + 1, 5);
    for (BattleUnit& unit : m_units) {
        if (left == 0)
            return;
        // A dead unit that is still spawned isn't free yet.
        if (!unit.IsDead() || unit.IsSpawned())
            continue;
        --left;
        unit.Init(BombId);
        unit.SetStats(MakeEnemyStats(type, stage), true);
        const float x = random.NextFloat(-5, 5);
        unit.Spawn({x, 0, random.NextFloat(-5, 5)}, {-1, 0, 0});
        unit.LookAt(GetOpponent().GetLeader().GetPosition());
        m_battle.GetObserver().OnEffect(unit, "DieChar");
        // The value passed for the shield grows with the stage, so index 4 gives 7. Without the
        // table row the bomb appears unshielded.
        if (const SkillRow* shield = Tables().GetSkill(BombShieldSkill, SkillEffectType::BUFF_SHIELD_COUNT))
            unit.GetBuffs().AddBuff(unit, *shield, stage.index + 3);
    }
}

void BattleTeam::RecalcStats()
{
    // Changes stats in place, without a respawn.
    for (BattleUnit& unit : m_units)
        if (unit.GetCharId() > 0)
            unit.SetStats(m_battle.GetHost().CalcStats(unit.GetCharId()), false);
}

void BattleTeam::SetStateAlive(AnimState state)
{
    for (BattleUnit& unit : m_units)
        if (unit.IsFighting())
            unit.SetState(state);
}

void BattleTeam::ResetTotalDamage()
{
    for (BattleUnit& unit : m_units)
        unit.ResetTotalDamage();
}

// --- state ---

const BattleUnit* BattleTeam::FindUnitByCharId(int charId) const
{
    const auto unit = std::ranges::find(m_units, charId, &BattleUnit::GetCharId);
    // If several units share an id, as bombs do, the first one is returned.
    return unit != m_units.end() ? &*unit : nullptr;
}

const BattleUnit* BattleTeam::FindUnitBySlot(int slot) const
{
    for (const BattleUnit& unit : m_units)
        if (unit.GetCharId() > 0 && unit.GetSlot() == slot)
            return &unit;
    return nullptr;
}

bool BattleTeam::AllDead() const
{
    // Dead units may still be on the field; AllGone tells when they have despawned as well.
    return std::ranges::all_of(m_units, &BattleUnit::IsDead);
}

bool BattleTeam::AllGone() const
{
    return std::ranges::none_of(m_units, &BattleUnit::IsSpawned);
}

double BattleTeam::GetPower() const
{
    double power = 0;
    for (const BattleUnit& unit : m_units)
        if (unit.GetCharId() > 0)
            power += CalcPower(unit.GetStats(), unit.GetRow().GetRoleType());
    return power;
}

BattleTeam::HpShares BattleTeam::GetHpShares() const
{
    double hp = 0;
    double shields = 0;
    double maximum = 0;
    for (const BattleUnit& unit : m_units)
        if (unit.GetCharId() > 0) {
            hp += unit.GetHp();
            // Each remaining shield count weighs as much as one HP.
            shields += unit.GetShield() + unit.GetShieldCount();
            maximum += unit.GetStat(StatType::HP);
        }
    if (maximum <= 0)
        return {};
    // Returns the share of HP, then that of HP and shields together. With 50 of 100 HP and 25 in
    // shields, these are 50/125 = 0.4 and 75/125 = 0.6.
    return {hp / (shields + maximum), (hp + shields) / (shields + maximum)};
}

double BattleTeam::GetHpRatio() const
{
    double hp = 0;
    double maximum = 0;
    for (const BattleUnit& unit : m_units)
        if (unit.GetCharId() > 0) {
            hp += unit.GetHp();
            maximum += unit.GetStat(StatType::HP);
        }
    // Weighs units by their maximum: 100 of 100 HP and 0 of 300 give 0.25, not 0.5. A team without
    // characters gives 0.
    return maximum > 0 ? hp / maximum : 0;
}

} // namespace lantern
