#include "ui/battle/ElbowRoom.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "battle/ModelInfo.h"
#include "engine/world/WorldThing.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
// Room between two neighbours, and between two foes.
constexpr float FriendGap = 0.4f;
constexpr float FoeGap = 0.6f;
// Of the height of who stands behind: as much may be hidden.
constexpr float FriendFeet = 0.35f;
constexpr float FoeFeet = 0.1f;
constexpr float LeastDepth = 0.5f;
constexpr float WidestBody = 4.5f; // of the largest bosses a part may leave the screen

constexpr int Rounds = 3; // in each frame
constexpr int FirstRounds = 60;
constexpr float Softness = 0.25f;    // of each round
constexpr float Homesickness = 0.8f; // parts of the shift a second
constexpr float Farthest = 5;

constexpr float FullSizeCount = 10; // as many heroes are drawn in full size
constexpr float LeastSize = 0.6f;
constexpr float Nearby = 10; // from the middle of the party

float Cut(float value, float most)
{
    return std::min(1.0f, most / std::max(value, 0.001f));
}
} // namespace

void ElbowRoom::Arrange(BattleModeManager& battle, float seconds, bool bAtOnce)
{
    if (battle.GetBattleType() == BattleType::TOUCH_DUNGEON) { // a finger has to meet them where it sees them
        m_shifts.clear();
        m_crowdSize = 1;
        return;
    }
    if (bAtOnce)
        m_front = 1;
    CountCrowd(battle);
    Collect(battle, seconds);
    for (int round = bAtOnce ? FirstRounds : Rounds; round > 0; --round)
        Spread();
    m_shifts.clear();
    for (Fighter& fighter : m_fighters) {
        Vec3 shift = fighter.place - fighter.home;
        shift = shift * Cut(shift.Length(), Farthest);
        fighter.place = fighter.home + shift;
        m_shifts[fighter.who] = shift;
    }
    FindMiddles();
}

void ElbowRoom::CountCrowd(BattleModeManager& battle)
{
    const BattleType type = battle.GetBattleType();
    const bool bAmongHeroes = GetBattleTypeInfo(type).IsDuel() || type == BattleType::FIGURE_DUNGEON;
    float heroes = 0;
    for (const TeamSide side : EnumMembers<TeamSide>())
        if (side == TeamSide::PLAYER || bAmongHeroes)
            heroes += static_cast<float>(std::ranges::count_if(
                battle.GetTeam(side), [](const BattleUnit& unit) { return unit.GetCharId() > 0; }));
    m_crowdSize = std::max(LeastSize, std::sqrt(Cut(heroes, FullSizeCount)));
}

void ElbowRoom::Collect(BattleModeManager& battle, float seconds)
{
    m_fighters.clear();
    const float fraction = battle.GetStepFraction();
    for (const TeamSide side : EnumMembers<TeamSide>()) {
        BattleTeam& team = battle.GetTeam(side);
        for (const BattleUnit& unit : team)
            if (unit.IsOnField())
                Add({.who = &unit,
                     .side = side,
                     .bBoss = unit.GetKind() != UnitKind::CHAR,
                     .bFights = unit.IsFighting(),
                     .home = unit.GetPosition(fraction)},
                    unit.GetModel(), GetSize(unit), seconds);
        if (const BattlePet& pet = team.GetPet(); pet.GetPetId() > 0)
            Add({.who = &pet, .side = side, .home = pet.GetPosition(fraction)},
                GetModelInfo(Tables().GetPetRow(pet.GetPetId()).GetModelName()), GetPetSize(), seconds);
    }
}

void ElbowRoom::Add(Fighter fighter, const ModelInfo& model, float size, float seconds)
{
    fighter.place = fighter.home + FindShift(fighter.who) * std::exp(-Homesickness * seconds);
    fighter.body = {std::min(model.width * size, WidestBody), model.height * size};
    m_fighters.push_back(fighter);
}

void ElbowRoom::Spread()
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
Vec3 ElbowRoom::FindStep(const Fighter& one, const Fighter& other) const
{
    const bool bFoes = one.side != other.side;
    Vec3 way = other.place - one.place;
    const Fighter& front = way.z > 0 ? one : other;
    const Fighter& back = way.z > 0 ? other : one;
    const float hidden = front.body.y - (bFoes ? FoeFeet : FriendFeet) * back.body.y;
    const float depth = std::max(LeastDepth, hidden / SeenFromAbove);
    const float width = (one.body.x + other.body.x) / 2 + (bFoes ? FoeGap : FriendGap) * m_crowdSize;
    if (std::abs(way.z) >= depth)
        return {};

    if (bFoes) {
        const bool bClear = !other.bBoss && std::abs(way.x) > width / 2;
        const float side = !bClear ? m_front : way.x < 0 ? -1.0f : 1.0f;
        const float lane = way.z / depth;
        return {side * std::max(0.0f, width * std::sqrt(1 - lane * lane) - side * way.x), 0, 0};
    }
    constexpr float nearest = 0.2f; // of the room they want: who stands in one place goes apart, but doesn't fly
    if (std::abs(way.x) + std::abs(way.z) < 0.01f)
        way = {0.1f, 0, 0.1f};
    const float distance = std::hypot(way.x / width, way.z / depth);
    return distance < 1 ? Vec3{way.x, 0, way.z} * (1 / std::max(distance, nearest) - 1) : Vec3{};
}

// The middle of the space that they take, not of their number: nobody is to be cut off.
void ElbowRoom::FindMiddles()
{
    struct Space
    {
        Vec3 first{1e9f, 0, 1e9f};
        Vec3 last{-1e9f, 0, -1e9f};

        void Add(const Fighter& fighter)
        {
            const Vec3& place = fighter.place;
            first = {std::min(first.x, place.x - fighter.body.x / 2), 0, std::min(first.z, place.z)};
            last = {std::max(last.x, place.x + fighter.body.x / 2), 0, std::max(last.z, place.z)};
        }
        Vec3 Middle() const { return (first + last) * 0.5f; }
    };
    Space party;
    for (const Fighter& fighter : m_fighters)
        if (fighter.side == TeamSide::PLAYER)
            party.Add(fighter);
    if (party.first.x > party.last.x)
        return;
    m_partyMiddle = party.Middle();

    Space fight = party;
    float foes = 0;
    for (const Fighter& fighter : m_fighters)
        if (fighter.side == TeamSide::ENEMY && fighter.bFights && (fighter.place - m_partyMiddle).Length() < Nearby) {
            fight.Add(fighter);
            foes += fighter.place.x - m_partyMiddle.x;
        }
    m_fightMiddle = fight.Middle();
    if (std::abs(foes) > 1)
        m_front = foes < 0 ? -1.0f : 1.0f;
}

Vec3 ElbowRoom::FindShift(const void* who) const
{
    const auto shift = m_shifts.find(who);
    return shift != m_shifts.end() ? shift->second : Vec3();
}

float ElbowRoom::GetSize(const BattleUnit& unit) const
{
    return unit.GetKind() == UnitKind::CHAR ? unit.GetScale() * m_crowdSize : unit.GetScale();
}

} // namespace lantern
