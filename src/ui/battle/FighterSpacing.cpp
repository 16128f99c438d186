#include "ui/battle/FighterSpacing.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "battle/ModelInfo.h"
#include "engine/scene3d/Drawable3D.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace lantern {

namespace {
// Gaps between two neighbours of a team, and between opponents.
constexpr float TeamGap = 0.4f;
constexpr float EnemyGap = 0.6f;
constexpr float CrowdGapFactor = 1.4f; // in a crowd, capes, hats and wings add up
// Share of the rear fighter's height that the front one may cover.
constexpr float TeamOverlap = 0.35f;
constexpr float CrowdOverlap = -0.1f;
constexpr float EnemyOverlap = 0.1f;
// Fighters in front of a boss are translucent if they cover it above this share of its height, and within this share of
// its width from its middle.
constexpr float BossCoverHeight = 0.3f;
constexpr float BossCoverWidth = 0.35f;
// Factors for formations that face a boss or another party: narrower and deeper, because both sides share the width.
constexpr Vec2 RoadFormation{0.82f, 1.15f};
constexpr Vec2 DungeonFormation{0.7f, 1.5f};
// While the party hunts scattered monsters, it is drawn within this distance of its middle.
constexpr Vec2 PartyHuntLimit{4.2f, 5};
constexpr float Stagger = 0.45f; // every second one of a column is drawn ahead of the others, and they behind
constexpr float MinDepth = 0.5f;
constexpr float MaxBodyWidth = 4.5f; // a part of the largest bosses may leave the screen

constexpr int StepsPerFrame = 8;
constexpr int StepsOfJump = 60;
constexpr float StepShare = 0.25f; // of the separation that is still missing
constexpr float ReturnRate = 0.5f; // share of the offset a second
constexpr float MaxOffset = 7;
constexpr float MaxOffsetSpeed = 12; // a second, so that units don't jump

constexpr float FullSizeCount = 6.5f; // as many heroes are drawn in full size
constexpr float MinSize = 0.6f;
constexpr float MinDungeonSize = 0.7f;     // more room, because there are no buttons
constexpr float MonsterSizeFactor = 0.78f; // up to twenty come, and the party has to stand out
constexpr float SingleBossArea = 17;       // width times height, to which it is enlarged

// Melee units step up to their target during a blow.
constexpr float MeleeRange = 2; // longest range of a melee blow
constexpr float MaxMeleeStep = 0.8f;

// Factor that reduces `value` to `limit`.
float GetLimitFactor(float value, float limit)
{
    return std::min(1.0f, limit / std::max(value, 0.001f));
}

// A straight column would look like a pile of heads.
float FindStagger(const BattleUnit& unit)
{
    const int row = unit.GetSlot() % 5; // the middle one, then one by one to both ends
    const bool bAhead = row == 1 || row == 2;
    return bAhead == unit.FacesRight() ? Stagger : -Stagger;
}
} // namespace

void FighterSpacing::Arrange(BattleModeManager& battle, float seconds, bool bJump)
{
    const bool bTouchGame = battle.GetBattleType() == BattleType::TOUCH_DUNGEON;
    if (bJump || bTouchGame) {
        m_mapping.Reset();
        m_bounds.ResetEnemySide();
        m_offsets.clear();
    }
    if (bTouchGame) { // taps hit monsters where they are in the simulation
        m_crowdSize = m_enemySize = 1;
        return;
    }
    m_bDuel = GetBattleTypeInfo(battle.GetBattleType()).HasHeroEnemies();
    m_bDungeon = battle.IsInDungeon();
    m_mapping.Update(battle, seconds, bJump);
    UpdateSizes(battle);
    CollectFighters(battle, seconds);
    for (int step = bJump ? StepsOfJump : StepsPerFrame; step > 0; --step) {
        MoveApart();
        if (m_bDuel || (m_bDungeon && m_mapping.GetHunt() < 0.5f))
            SeparateTeams();
        else
            KeepInReach();
    }
    const auto lastOffsets = std::exchange(m_offsets, {});
    for (DrawnFighter& fighter : m_fighters) {
        const Vec3 start = ToDisplayPosition(fighter.battlePosition);
        const Vec3 moved = fighter.position - start;
        Vec3 offset = start + moved * GetLimitFactor(moved.Length(), MaxOffset) - fighter.battlePosition;
        if (const auto last = lastOffsets.find(fighter.unit); last != lastOffsets.end()) {
            const Vec3 change = offset - last->second;
            offset = last->second + change * GetLimitFactor(change.Length(), MaxOffsetSpeed * seconds);
        }
        fighter.position = fighter.battlePosition + offset;
        m_offsets[fighter.unit] = offset;
    }
    m_bounds.Update(battle, m_mapping, m_fighters);
}

void FighterSpacing::UpdateSizes(BattleModeManager& battle)
{
    float heroes = 0;
    for (const TeamSide side : EnumMembers<TeamSide>())
        if (side == TeamSide::PLAYER || m_bDuel)
            heroes += static_cast<float>(std::ranges::count_if(
                battle.GetTeam(side), [](const BattleUnit& unit) { return unit.GetCharId() > 0; }));
    m_crowdSize = std::max(m_bDungeon ? MinDungeonSize : MinSize, std::sqrt(GetLimitFactor(heroes, FullSizeCount)));
    m_enemySize = m_bDuel ? m_crowdSize : std::max(MinSize, m_crowdSize * MonsterSizeFactor);
    // The dead count as well, so that the size of the others doesn't change.
    m_bOneBoss = std::ranges::count_if(battle.GetTeam(TeamSide::ENEMY), [&battle](const BattleUnit& unit) {
                     return unit.GetCharId() > 0 && unit.GetBattleType() == battle.GetBattleType() &&
                            unit.GetKind() != UnitKind::CHAR;
                 }) == 1;
}

void FighterSpacing::CollectFighters(BattleModeManager& battle, float seconds)
{
    m_fighters.clear();
    const float fraction = battle.GetStepFraction();
    for (const TeamSide side : EnumMembers<TeamSide>()) {
        BattleTeam& team = battle.GetTeam(side);
        for (const BattleUnit& unit : team)
            if (unit.IsSpawned())
                AddFighter({.unit = &unit,
                            .side = side,
                            .bBoss = unit.GetKind() != UnitKind::CHAR,
                            .bFights = unit.IsFighting(),
                            .battlePosition = unit.GetPosition(fraction),
                            .stagger = side == TeamSide::PLAYER || m_bDuel ? FindStagger(unit) * m_crowdSize : 0},
                           unit.GetModel(), GetSize(unit), seconds);
        if (const BattlePet& pet = team.GetPet(); pet.GetPetId() > 0)
            AddFighter({.unit = &pet, .side = side, .battlePosition = pet.GetPosition(fraction)},
                       GetModelInfo(Tables().GetPetRow(pet.GetPetId()).GetModelName()), GetPetSize(), seconds);
    }
}

// Starts from the offset of the last frame, which slowly returns to zero.
void FighterSpacing::AddFighter(DrawnFighter fighter, const ModelInfo& model, float size, float seconds)
{
    Vec3 mapped = ToDisplayPosition(fighter.battlePosition) - fighter.battlePosition;
    mapped.x += fighter.stagger;
    const auto last = m_offsets.find(fighter.unit);
    const Vec3 offset = last != m_offsets.end() ? last->second - mapped : Vec3();
    fighter.position = fighter.battlePosition + mapped + offset * std::exp(-ReturnRate * seconds);
    fighter.size = {std::min(model.width * size, MaxBodyWidth), model.height * size};
    m_fighters.push_back(fighter);
}

void FighterSpacing::MoveApart()
{
    for (auto one = m_fighters.begin(); one != m_fighters.end(); ++one)
        for (auto other = one + 1; other != m_fighters.end(); ++other) {
            const Vec3 step = FindSeparation(*one, *other) * StepShare;
            const float share = one->size.x / (one->size.x + other->size.x); // the smaller one moves further
            one->position += step * (share - 1);
            other->position += step * share;
        }
}

// How far the two have to move apart: members of a team in any direction, opponents to their own sides.
Vec3 FighterSpacing::FindSeparation(const DrawnFighter& one, const DrawnFighter& other) const
{
    const bool bOpponents = one.side != other.side;
    if (bOpponents && m_bDuel)
        return {}; // SeparateTeams does it
    Vec3 delta = other.position - one.position;
    const DrawnFighter& front = delta.z > 0 ? one : other;
    const DrawnFighter& back = delta.z > 0 ? other : one;
    const float crowd = (1 - m_crowdSize) / (1 - MinSize); // 0 for a few, 1 for many
    const float overlap = bOpponents ? EnemyOverlap : TeamOverlap + (CrowdOverlap - TeamOverlap) * crowd;
    const float depth = std::max(MinDepth, (front.size.y - overlap * back.size.y) / GroundForeshortening);
    const float teamGap = TeamGap * m_crowdSize * (1 + (CrowdGapFactor - 1) * crowd);
    const float width = (one.size.x + other.size.x) / 2 + (bOpponents ? EnemyGap : teamGap);
    if (!bOpponents && m_bounds.GetFightSize().x > 0) {
        const Vec2& formation = m_bDungeon ? DungeonFormation : RoadFormation;
        delta = {delta.x / formation.x, 0, delta.z / formation.y};
    }
    if (std::abs(delta.z) >= depth)
        return {};

    if (bOpponents) {
        const bool bClear = !other.bBoss && std::abs(delta.x) > width / 2;
        const float side = !bClear ? m_bounds.GetEnemySide() : delta.x < 0 ? -1.0f : 1.0f;
        const float lane = delta.z / depth;
        return {side * std::max(0.0f, width * std::sqrt(1 - lane * lane) - side * delta.x), 0, 0};
    }
    constexpr float minDistance = 0.2f; // limits the step of units at the same position
    if (std::abs(delta.x) + std::abs(delta.z) < 0.01f)
        delta = {0.1f, 0, 0.1f};
    const float distance = std::hypot(delta.x / width, delta.z / depth);
    return distance < 1 ? Vec3{delta.x, 0, delta.z} * (1 / std::max(distance, minDistance) - 1) : Vec3{};
}

// Keeps each team on its side of the middle, except for bosses, which stand there.
void FighterSpacing::SeparateTeams()
{
    for (DrawnFighter& fighter : m_fighters) {
        if (fighter.side == TeamSide::ENEMY && !m_bDuel)
            continue;
        const float side = fighter.side == TeamSide::PLAYER ? -m_bounds.GetEnemySide() : m_bounds.GetEnemySide();
        const float nearest = m_mapping.GetMiddle().x + side * (m_bDuel ? EnemyGap + fighter.size.x : EnemyGap) / 2;
        if ((fighter.position.x - nearest) * side < 0)
            fighter.position.x = nearest;
    }
}

void FighterSpacing::KeepInReach()
{
    const Vec3& middle = m_mapping.GetMiddle();
    for (DrawnFighter& fighter : m_fighters) {
        const Vec2 reach = (fighter.side == TeamSide::PLAYER ? PartyHuntLimit : FieldMapping::HuntLimit) *
                           (1 / std::max(m_mapping.GetHunt(), 0.01f));
        const Vec3 delta = fighter.position - middle;
        fighter.position =
            middle + Vec3{std::clamp(delta.x, -reach.x, reach.x), 0, std::clamp(delta.z, -reach.y, reach.y)};
    }
}

bool FighterSpacing::HidesBoss(const BattleUnit& unit) const
{
    const auto hero = std::ranges::find(m_fighters, &unit, &DrawnFighter::unit);
    return hero != m_fighters.end() && !hero->bBoss &&
           std::ranges::any_of(m_fighters, [hero](const DrawnFighter& boss) {
               const Vec3 delta = boss.position - hero->position;
               return boss.bBoss && boss.bFights && boss.side != hero->side && delta.z > 0 &&
                      std::abs(delta.x) < boss.size.x * BossCoverWidth &&
                      delta.z * GroundForeshortening + BossCoverHeight * boss.size.y < hero->size.y;
           });
}

Vec3 FighterSpacing::GetDisplayOffset(const BattleUnit& unit) const
{
    return FindOffset(&unit) + FindMeleeStep(unit);
}

Vec3 FighterSpacing::FindMeleeStep(const BattleUnit& unit) const
{
    const UnitAnimator& animator = unit.GetAnimator();
    const BattleUnit* target = unit.GetTarget();
    if (animator.GetClip().state != AnimState::SKILL1 || !target ||
        unit.GetSkills().front().GetFirstRow().GetDistance() > MeleeRange)
        return {};
    const Vec3 delta = target->GetPosition() + FindOffset(target) - unit.GetPosition() - FindOffset(&unit);
    const float distance = delta.Length();
    const float touching = (unit.GetModel().width * GetSize(unit) + target->GetModel().width * GetSize(*target)) / 2;
    const float step = std::clamp(distance - touching, 0.0f, MaxMeleeStep);
    return delta * (step * std::sin(animator.GetProgress() * std::numbers::pi_v<float>) / std::max(distance, touching));
}

Vec3 FighterSpacing::FindOffset(const void* unit) const
{
    const auto offset = m_offsets.find(unit);
    return offset != m_offsets.end() ? offset->second : Vec3();
}

float FighterSpacing::GetSize(const BattleUnit& unit) const
{
    if (unit.GetKind() == UnitKind::CHAR)
        return unit.GetScale() * (unit.GetSide() == TeamSide::ENEMY ? m_enemySize : m_crowdSize);
    if (!m_bOneBoss)
        return unit.GetScale();
    const ModelInfo& model = unit.GetModel();
    return std::max(unit.GetScale(), std::min({std::sqrt(SingleBossArea / (model.width * model.height)),
                                               MaxBossSize.x / model.width, MaxBossSize.y / model.height}));
}

} // namespace lantern
