#include "ui/battle/FighterSpacing.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "battle/ModelInfo.h"
#include "engine/world/WorldDrawable.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace lantern {

namespace {
// Room between two neighbours, and between two foes.
constexpr float FriendGap = 0.4f;
constexpr float FoeGap = 0.6f;
constexpr float CrowdGap = 1.4f; // more of it between the many than between the few: capes, hats and wings add up
// Share of the rear figure's height that the front one may cover.
constexpr float FriendFeet = 0.35f;
constexpr float CrowdFeet = -0.1f;
constexpr float FoeFeet = 0.1f;
// Figures in front of a boss are translucent if they cover it above this share of its height, and within this share of
// its width from its middle.
constexpr float BossFeet = 0.3f;
constexpr float BossFace = 0.35f;
// Factors for formations that face a boss or another party: narrower and deeper, because both sides share the width.
constexpr Vec2 RoadRoom{0.82f, 1.15f};
constexpr Vec2 StageRoom{0.7f, 1.5f};
// In dungeons the field is drawn deeper than it is, and narrower if needed: all units stay within this distance of the
// line between the parties, or of the boss.
constexpr float StageDepth = 1.7f;
constexpr float DuelReach = 4.4f;
constexpr float BossReach = 6.2f;
// While the party hunts scattered monsters, it is drawn within this distance of its middle, and its targets within a
// slightly larger one.
constexpr Vec2 HuntReach{4.2f, 5};
constexpr Vec2 HuntSight{5, 5.6f};
constexpr float FieldSoftness = 0.3f;    // seconds
constexpr float SlowReturnFactor = 0.3f; // slower after the fight
constexpr float Stagger = 0.45f;         // every second one of a column is seen ahead of the others, and they behind
constexpr float LeastDepth = 0.5f;
constexpr float WidestBody = 4.5f; // of the largest bosses a part may leave the screen

constexpr int Rounds = 8; // in each frame
constexpr int FirstRounds = 60;
constexpr float Softness = 0.25f;  // of each round
constexpr float ReturnRate = 0.5f; // parts of the shift a second
constexpr float MaxDisplacement = 7;
constexpr float MaxDisplacementSpeed = 12; // a second, so that units don't jump

constexpr float FullSizeCount = 6.5f; // as many heroes are drawn in full size
constexpr float LeastSize = 0.6f;
constexpr float LeastDungeonSize = 0.7f; // there no buttons take the room
constexpr float HeapSize = 0.78f;        // of monsters: up to twenty come, and the party has to stand out
constexpr float Nearby = 10;             // from the middle of the party
// Area (width times height) to which a single boss is enlarged.
constexpr float BossRoom = 17;
constexpr Vec2 LargestRoom{4, 4.3f}; // of an enlarged boss

// Melee units step up to their target during a blow.
constexpr float MeleeRange = 2; // longest range of a melee blow
constexpr float LongestStep = 0.8f;

// Compresses long distances: the result approaches `most` and never exceeds it.
float DrawNear(float way, float most)
{
    const float near = most / 2;
    const float rest = std::abs(way) - near;
    return rest <= 0 ? way : std::copysign(most - near * std::exp(-rest / near), way);
}

float Cut(float value, float most)
{
    return std::min(1.0f, most / std::max(value, 0.001f));
}

// A straight column would look like a pile of heads.
float FindStagger(const BattleUnit& unit)
{
    const int place = unit.GetSlot() % 5; // of its column: the middle, then one by one to both ends
    const bool bAhead = place == 1 || place == 2;
    return bAhead == unit.FacesRight() ? Stagger : -Stagger;
}

struct Space
{
    Vec3 first{1e9f, 0, 1e9f};
    Vec3 last{-1e9f, 0, -1e9f};

    void Add(const Vec3& place, float width)
    {
        first = {std::min(first.x, place.x - width / 2), 0, std::min(first.z, place.z)};
        last = {std::max(last.x, place.x + width / 2), 0, std::max(last.z, place.z)};
    }
    bool IsEmpty() const { return first.x > last.x; }
    Vec3 Middle() const { return (first + last) * 0.5f; }
    Space Mirror(float x) const { return {{2 * x - last.x, 0, first.z}, {2 * x - first.x, 0, last.z}}; }
    Vec2 Seen(float height) const { return {last.x - first.x, (last.z - first.z) * GroundForeshortening + height}; }
};
} // namespace

void FighterSpacing::Arrange(BattleModeManager& battle, float seconds, bool bAtOnce)
{
    const bool bTouched = battle.GetBattleType() == BattleType::TOUCH_DUNGEON;
    if (bAtOnce || bTouched) {
        m_front = 1;
        m_middle = {};
        m_field = {1, 1, 1};
        m_hunt = 0;
        m_shifts.clear();
    }
    if (bTouched) { // taps have to meet them where they are seen
        m_crowdSize = m_foeSize = 1;
        return;
    }
    CountCrowd(battle);
    UpdateFieldMapping(battle, bAtOnce ? 1 : 1 - std::exp(-seconds / FieldSoftness));
    Collect(battle, seconds);
    for (int round = bAtOnce ? FirstRounds : Rounds; round > 0; --round) {
        Spread();
        if (m_bDuel || (!m_bOnRoad && m_hunt < 0.5f))
            KeepSides();
        else
            KeepTogether();
    }
    const auto lastShifts = std::exchange(m_shifts, {});
    for (Fighter& fighter : m_fighters) {
        const Vec3 start = ToDisplayPosition(fighter.home);
        const Vec3 way = fighter.place - start;
        Vec3 shift = start + way * Cut(way.Length(), MaxDisplacement) - fighter.home;
        if (const auto last = lastShifts.find(fighter.who); last != lastShifts.end()) {
            const Vec3 step = shift - last->second;
            shift = last->second + step * Cut(step.Length(), MaxDisplacementSpeed * seconds);
        }
        fighter.place = fighter.home + shift;
        m_shifts[fighter.who] = shift;
    }
    FindMiddles();
}

void FighterSpacing::CountCrowd(BattleModeManager& battle)
{
    const BattleType type = battle.GetBattleType();
    m_bDuel = GetBattleTypeInfo(type).HasHeroEnemies();
    m_bStageBoss = type == BattleType::LOBBY_STAGE_BOSS;
    m_bOnRoad = !battle.IsInDungeon();
    float heroes = 0;
    for (const TeamSide side : EnumMembers<TeamSide>())
        if (side == TeamSide::PLAYER || m_bDuel)
            heroes += static_cast<float>(std::ranges::count_if(
                battle.GetTeam(side), [](const BattleUnit& unit) { return unit.GetCharId() > 0; }));
    m_crowdSize = std::max(m_bOnRoad ? LeastSize : LeastDungeonSize, std::sqrt(Cut(heroes, FullSizeCount)));
    m_foeSize = m_bDuel ? m_crowdSize : std::max(LeastSize, m_crowdSize * HeapSize);
    // The dead count as well, so that the others don't grow.
    int foes = 0;
    int bosses = 0;
    for (const BattleUnit& unit : battle.GetTeam(TeamSide::ENEMY))
        if (unit.GetCharId() > 0 && unit.GetBattleType() == type) {
            ++foes;
            bosses += unit.GetKind() != UnitKind::CHAR ? 1 : 0;
        }
    m_bOneBoss = bosses == 1;
    m_bAwaited = m_bDuel && foes == 0;
}

void FighterSpacing::Collect(BattleModeManager& battle, float seconds)
{
    m_fighters.clear();
    const float fraction = battle.GetStepFraction();
    for (const TeamSide side : EnumMembers<TeamSide>()) {
        BattleTeam& team = battle.GetTeam(side);
        for (const BattleUnit& unit : team)
            if (unit.IsSpawned())
                Add({.who = &unit,
                     .side = side,
                     .bBoss = unit.GetKind() != UnitKind::CHAR,
                     .bFights = unit.IsFighting(),
                     .home = unit.GetPosition(fraction),
                     .stagger = side == TeamSide::PLAYER || m_bDuel ? FindStagger(unit) * m_crowdSize : 0},
                    unit.GetModel(), GetSize(unit), seconds);
        if (const BattlePet& pet = team.GetPet(); pet.GetPetId() > 0)
            Add({.who = &pet, .side = side, .home = pet.GetPosition(fraction)},
                GetModelInfo(Tables().GetPetRow(pet.GetPetId()).GetModelName()), GetPetSize(), seconds);
    }
}

void FighterSpacing::Add(Fighter fighter, const ModelInfo& model, float size, float seconds)
{
    const Vec3& home = fighter.home;
    Vec3 away = ToDisplayPosition(home) - home;
    away.x += fighter.stagger;
    const auto last = m_shifts.find(fighter.who);
    const Vec3 shift = last != m_shifts.end() ? last->second - away : Vec3();
    fighter.place = fighter.home + away + shift * std::exp(-ReturnRate * seconds);
    fighter.body = {std::min(model.width * size, WidestBody), model.height * size};
    m_fighters.push_back(fighter);
}

void FighterSpacing::Spread()
{
    for (auto one = m_fighters.begin(); one != m_fighters.end(); ++one)
        for (auto other = one + 1; other != m_fighters.end(); ++other) {
            const Vec3 step = FindStep(*one, *other) * Softness;
            const float share = one->body.x / (one->body.x + other->body.x); // the smaller one gives way
            one->place += step * (share - 1);
            other->place += step * share;
        }
}

// How far the two have to move apart. Friends do so wherever there is room; foes face each other, each on its side.
Vec3 FighterSpacing::FindStep(const Fighter& one, const Fighter& other) const
{
    const bool bFoes = one.side != other.side;
    if (bFoes && m_bDuel)
        return {}; // a line parts them
    Vec3 way = other.place - one.place;
    const Fighter& front = way.z > 0 ? one : other;
    const Fighter& back = way.z > 0 ? other : one;
    const float crowd = (1 - m_crowdSize) / (1 - LeastSize); // 0 for a few, 1 for many
    const float feet = bFoes ? FoeFeet : FriendFeet + (CrowdFeet - FriendFeet) * crowd;
    const float depth = std::max(LeastDepth, (front.body.y - feet * back.body.y) / GroundForeshortening);
    const float friendGap = FriendGap * m_crowdSize * (1 + (CrowdGap - 1) * crowd);
    const float width = (one.body.x + other.body.x) / 2 + (bFoes ? FoeGap : friendGap);
    if (!bFoes && m_stage.x > 0) {
        const Vec2& room = m_bOnRoad ? RoadRoom : StageRoom;
        way = {way.x / room.x, 0, way.z / room.y};
    }
    if (std::abs(way.z) >= depth)
        return {};

    if (bFoes) {
        const bool bClear = !other.bBoss && std::abs(way.x) > width / 2;
        const float side = !bClear ? m_front : way.x < 0 ? -1.0f : 1.0f;
        const float lane = way.z / depth;
        return {side * std::max(0.0f, width * std::sqrt(1 - lane * lane) - side * way.x), 0, 0};
    }
    constexpr float nearest = 0.2f; // of the room they want: limits the step of units in the same place
    if (std::abs(way.x) + std::abs(way.z) < 0.01f)
        way = {0.1f, 0, 0.1f};
    const float distance = std::hypot(way.x / width, way.z / depth);
    return distance < 1 ? Vec3{way.x, 0, way.z} * (1 / std::max(distance, nearest) - 1) : Vec3{};
}

// Two parties run into each other; they are seen on both sides of where they meet. A party that runs to a boss is seen
// near it. One that hunts in all directions is seen together.
void FighterSpacing::UpdateFieldMapping(BattleModeManager& battle, float share)
{
    EnumArray<TeamSide, Space> sides{};
    for (const TeamSide side : EnumMembers<TeamSide>())
        for (const BattleUnit& unit : battle.GetTeam(side))
            if (unit.IsFighting() && (m_bDuel || side == TeamSide::PLAYER || unit.GetKind() != UnitKind::CHAR))
                sides[side].Add(unit.GetPosition(), 0);
    const Space& party = sides[TeamSide::PLAYER];
    if (party.IsEmpty())
        return;
    const Space foes = m_bAwaited ? party.Mirror(0) : sides[TeamSide::ENEMY];
    if (!m_bOnRoad && foes.IsEmpty() && share < 1 && (m_bDuel || m_hunt < 0.5f)) { // they have won, and gather
        m_field += (Vec3{1, 1, 1} - m_field) * (share * SlowReturnFactor);
        return;
    }
    const bool bHunt = foes.IsEmpty() && !m_bStageBoss;
    Vec3 middle = party.Middle();
    Vec3 field{1, 1, 1};
    if (!m_bOnRoad && !bHunt) {
        const float foesMiddle = foes.Middle().x;
        middle = {m_bDuel ? (middle.x + foesMiddle) / 2 : foesMiddle, 0, 0};
        const float reach = m_bDuel ? DuelReach : BossReach;
        const float farthest =
            std::max(middle.x - std::min(party.first.x, foes.first.x), std::max(party.last.x, foes.last.x) - middle.x);
        field = {std::min(1.0f, reach / std::max(farthest, 0.1f)), 1, StageDepth};
    }
    m_middle += (middle - m_middle) * share;
    m_field += (field - m_field) * share;
    m_hunt += ((bHunt ? 1.0f : 0.0f) - m_hunt) * share;
}

Vec3 FighterSpacing::ToDisplayPosition(const Vec3& place) const
{
    const Vec3 way = (place - m_middle) * m_field;
    const Vec3 near{DrawNear(way.x, HuntSight.x), 0, DrawNear(way.z, HuntSight.y)};
    return m_middle + way + (near - way) * m_hunt;
}

void FighterSpacing::KeepSides()
{
    for (Fighter& fighter : m_fighters) {
        if (fighter.side == TeamSide::ENEMY && !m_bDuel)
            continue; // a boss stands in the middle
        const float side = fighter.side == TeamSide::PLAYER ? -m_front : m_front;
        const float nearest = m_middle.x + side * (m_bDuel ? FoeGap + fighter.body.x : FoeGap) / 2;
        if ((fighter.place.x - nearest) * side < 0)
            fighter.place.x = nearest;
    }
}

void FighterSpacing::KeepTogether()
{
    for (Fighter& fighter : m_fighters) {
        const Vec2 reach = (fighter.side == TeamSide::PLAYER ? HuntReach : HuntSight) * (1 / std::max(m_hunt, 0.01f));
        const Vec3 way = fighter.place - m_middle;
        fighter.place = m_middle + Vec3{std::clamp(way.x, -reach.x, reach.x), 0, std::clamp(way.z, -reach.y, reach.y)};
    }
}

// Middle of the area that they cover, not their average: all of them have to be in view.
void FighterSpacing::FindMiddles()
{
    Space party;
    for (const Fighter& fighter : m_fighters)
        if (fighter.side == TeamSide::PLAYER)
            party.Add(fighter.place, fighter.body.x);
    if (party.IsEmpty())
        return;
    m_partyMiddle = party.Middle();
    m_partyWidth = party.last.x - party.first.x;

    Space fight = party;
    float foes = 0;
    float tallest = 0;
    bool bStage = m_bDuel;
    for (const Fighter& fighter : m_fighters)
        if (fighter.side == TeamSide::ENEMY && fighter.bFights &&
            (m_bDuel || (fighter.place - m_partyMiddle).Length() < Nearby)) {
            fight.Add(fighter.place, fighter.body.x);
            foes += fighter.place.x - m_partyMiddle.x;
            tallest = std::max(tallest, fighter.body.y);
            bStage = bStage || fighter.bBoss;
        }
    if (m_bAwaited) { // the opponents will stand on the other side
        const Space others = party.Mirror(m_middle.x);
        fight.Add(others.first, 0);
        fight.Add(others.last, 0);
    }
    if (m_bStageBoss && !bStage) { // it lands in the middle, which has to be in view
        fight.Add({}, LargestRoom.x);
        foes = -m_partyMiddle.x;
        tallest = LargestRoom.y;
        bStage = true;
    }
    m_fightMiddle = fight.Middle();
    m_stage = bStage ? fight.Seen(tallest) : Vec2();
    if (std::abs(foes) > 1)
        m_front = foes < 0 ? -1.0f : 1.0f;
}

bool FighterSpacing::HidesBoss(const BattleUnit& unit) const
{
    const auto hero = std::ranges::find(m_fighters, &unit, &Fighter::who);
    return hero != m_fighters.end() && !hero->bBoss && std::ranges::any_of(m_fighters, [hero](const Fighter& boss) {
               const Vec3 way = boss.place - hero->place;
               return boss.bBoss && boss.bFights && boss.side != hero->side && way.z > 0 &&
                      std::abs(way.x) < boss.body.x * BossFace &&
                      way.z * GroundForeshortening + BossFeet * boss.body.y < hero->body.y;
           });
}

Vec3 FighterSpacing::GetDisplayOffset(const BattleUnit& unit) const
{
    return FindShift(&unit) + FindBlowStep(unit);
}

Vec3 FighterSpacing::FindBlowStep(const BattleUnit& unit) const
{
    const UnitAnimator& animator = unit.GetAnimator();
    const BattleUnit* foe = unit.GetTarget();
    if (animator.GetClip().state != AnimState::SKILL1 || !foe ||
        unit.GetSkills().front().GetFirstRow().GetDistance() > MeleeRange)
        return {};
    const Vec3 way = foe->GetPosition() + FindShift(foe) - unit.GetPosition() - FindShift(&unit);
    const float distance = way.Length();
    const float touching = (unit.GetModel().width * GetSize(unit) + foe->GetModel().width * GetSize(*foe)) / 2;
    const float step = std::clamp(distance - touching, 0.0f, LongestStep);
    return way * (step * std::sin(animator.GetProgress() * std::numbers::pi_v<float>) / std::max(distance, touching));
}

Vec3 FighterSpacing::FindShift(const void* who) const
{
    const auto shift = m_shifts.find(who);
    return shift != m_shifts.end() ? shift->second : Vec3();
}

float FighterSpacing::GetSize(const BattleUnit& unit) const
{
    if (unit.GetKind() == UnitKind::CHAR)
        return unit.GetScale() * (unit.GetSide() == TeamSide::ENEMY ? m_foeSize : m_crowdSize);
    if (!m_bOneBoss)
        return unit.GetScale();
    const ModelInfo& model = unit.GetModel();
    return std::max(unit.GetScale(), std::min({std::sqrt(BossRoom / (model.width * model.height)),
                                               LargestRoom.x / model.width, LargestRoom.y / model.height}));
}

} // namespace lantern
