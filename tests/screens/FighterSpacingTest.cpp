// Whether fighters stay visible when a full party attacks the same boss.
#include "ui/battle/FighterSpacing.h"

#include "battle/BattleModeManager.h"
#include "battle/ModelInfo.h"
#include "engine/scene3d/Drawable3D.h"
#include "engine/ui/Text.h"
#include "GameFixture.h"
#include "ui/battle/BattleCamera.h"
#include "ui/battle/BattleDisplay.h"

#include <map>

namespace lantern {
namespace {

TEST_F(GameFixture, FullPartyHidesNoFacesAndStaysLeftOfTheBoss)
{
    BattleModeManager& fight = BattleModeManager::Get();
    fight.PrepareBattleAsync(BattleType::WORLDBOSS).Forget();
    FighterSpacing spacing;
    for (int frame = 0; frame < 600; ++frame) {
        fight.Tick(1.0 / 60, 1.0 / 60);
        spacing.Arrange(fight, 1.0f / 60, frame == 0);
    }
    const auto findPosition = [&spacing](const BattleUnit& unit) {
        return unit.GetPosition() + spacing.GetDisplayOffset(unit);
    };

    // Fighters farther away are drawn higher up.
    const auto hides = [&](const BattleUnit& front, const BattleUnit& back) {
        constexpr float face = 0.6f; // of the height
        const Vec3 delta = findPosition(back) - findPosition(front);
        const float height = delta.z * GroundForeshortening + face * back.GetModel().height * spacing.GetSize(back);
        return delta.z > 0 && std::abs(delta.x) < 0.3f * spacing.GetSize(front) &&
               height < front.GetModel().height * spacing.GetSize(front);
    };
    BattleTeam& party = fight.GetTeam(TeamSide::PLAYER);
    const BattleUnit& boss = *fight.GetTeam(TeamSide::ENEMY).begin();
    ASSERT_TRUE(boss.IsFighting());
    int heroes = 0;
    for (const BattleUnit& hero : party) {
        if (!hero.IsFighting())
            continue;
        ++heroes;
        EXPECT_LT(findPosition(hero).x, findPosition(boss).x) << hero.GetModelName();
        for (const BattleUnit& other : party)
            if (&other != &hero && other.IsFighting())
                EXPECT_FALSE(hides(other, hero)) << other.GetModelName() << " hides " << hero.GetModelName();
    }
    EXPECT_EQ(heroes, 16);
}

TEST_F(GameFixture, BothArenaTeamsFitOnScreen)
{
    BattleModeManager& duel = BattleModeManager::Get();
    duel.PrepareBattleAsync(BattleType::ARENA).Forget();
    RunFor(0.5);
    const float edge = Scene::Get().GetRoot().GetSize().x / 2;
    int seen = 0;
    for (int moment = 0; moment < 40; ++moment) { // from the ready screen into the fight
        RunFor(0.1);
        float nearest[] = {-1e9f, 1e9f}; // of each side, to the other one
        for (const TeamSide side : EnumMembers<TeamSide>())
            for (const BattleUnit& unit : duel.GetTeam(side)) {
                if (!unit.IsFighting())
                    continue;
                ++seen;
                const float x = BattleDisplay::Instance().GetCanvasPosition(unit, 0).x;
                EXPECT_LT(std::abs(x), edge) << unit.GetModelName() << " after " << moment;
                float& front = nearest[ToInt(side)];
                front = side == TeamSide::PLAYER ? std::max(front, x) : std::min(front, x);
            }
        EXPECT_LT(nearest[0], nearest[1]) << moment;
    }
    EXPECT_GT(seen, 500);
}

TEST_F(GameFixture, ScatteredPartyStaysOnScreen)
{
    BattleModeManager& hunt = BattleModeManager::Get();
    hunt.PrepareBattleAsync(BattleType::GOLD_DUNGEON).Forget();
    RunFor(1);
    const float edge = Scene::Get().GetRoot().GetSize().x / 2;
    const auto isSeen = [edge](const BattleUnit& unit) {
        return std::abs(BattleDisplay::Instance().GetCanvasPosition(unit, 0).x) < edge;
    };
    float widest = 0; // width of the party in the simulation
    struct
    {
        int all = 0;
        int seen = 0;
    } heroes, targets;
    for (int moment = 0; moment < 120; ++moment) {
        RunFor(0.1);
        float first = 1e9f;
        float last = -1e9f;
        for (const BattleUnit& hero : hunt.GetTeam(TeamSide::PLAYER)) {
            if (!hero.IsFighting())
                continue;
            first = std::min(first, hero.GetPosition().x);
            last = std::max(last, hero.GetPosition().x);
            ++heroes.all;
            heroes.seen += isSeen(hero) ? 1 : 0;
            if (const BattleUnit* foe = hero.GetTarget(); foe && foe->IsFighting()) {
                ++targets.all;
                targets.seen += isSeen(*foe) ? 1 : 0;
            }
        }
        widest = std::max(widest, last - first);
    }
    EXPECT_GT(widest, 6);
    EXPECT_GT(heroes.seen, heroes.all * 0.97);
    EXPECT_GT(targets.seen, targets.all * 0.75);
}

TEST_F(GameFixture, MeleeAttackersStepTowardsTheirTarget)
{
    BattleModeManager& fight = BattleModeManager::Get();
    fight.PrepareBattleAsync(BattleType::WORLDBOSS).Forget();
    FighterSpacing spacing;
    std::map<const BattleUnit*, float> steps; // the longest distance that each moves during a blow
    std::map<const BattleUnit*, float> start;
    for (int frame = 0; frame < 900; ++frame) {
        fight.Tick(1.0 / 60, 1.0 / 60);
        spacing.Arrange(fight, 1.0f / 60, frame == 0);
        for (const BattleUnit& hero : fight.GetTeam(TeamSide::PLAYER)) {
            const bool strikes = hero.IsFighting() && hero.GetState() == AnimState::SKILL1;
            const float x = hero.GetPosition().x + spacing.GetDisplayOffset(hero).x;
            if (!strikes)
                start[&hero] = x;
            else
                steps[&hero] = std::max(steps[&hero], x - start[&hero]);
        }
    }
    const auto count = std::ranges::count_if(steps, [](const auto& step) { return step.second > 0.4f; });
    EXPECT_GT(count, 0);
    EXPECT_LT(count, 16) << "ranged fighters stay in place";
}

TEST_F(GameFixture, DamageNumbersDontOverlap)
{
    RunFor(2);
    BattleModeManager::Get().SetBattleHeld(true); // else running fighters take the numbers along
    RunFor(15);                                   // all have made room
    BattleDisplay& display = BattleDisplay::Instance();
    for (const TeamSide side : EnumMembers<TeamSide>())
        for (const BattleUnit& unit : BattleModeManager::Get().GetTeam(side))
            if (unit.IsFighting())
                display.OnDamageText({.unit = unit,
                                      .amount = unit.GetStat(StatType::HP) / 2,
                                      .type = unit.GetIndex() % 2 == 0 ? DamageTextType::ATTACK : DamageTextType::CRI});
    RunFor(0.2);                // they have popped up
    constexpr float slack = 16; // breathing moves the models a little
    int seen = 0;
    for (int frame = 0; frame < 6; ++frame) {
        std::vector<Box> boxes = display.GetFaces();
        const size_t faces = boxes.size();
        for (const char* layer : {"OwnNumbers", "Numbers"})
            for (const auto& number : UIManager::Instance().GetTfUIEffect().Find(layer)->GetChildren()) {
                const SceneObject& words = *number->Find("Text");
                const Vec2 size =
                    words.GetComponent<Text>()->GetTextSize() * (words.GetScale().x * number->GetScale().x);
                const Vec3& middle = number->GetPosition();
                boxes.push_back({Vec2{middle.x, middle.y} - size * 0.5f, size});
            }
        for (size_t one = faces; one < boxes.size(); ++one)
            for (size_t other = 0; other < one; ++other) {
                const Vec2 delta = boxes[one].Middle() - boxes[other].Middle();
                const Vec2 room = (boxes[one].size + boxes[other].size) * 0.5f;
                EXPECT_FALSE(std::abs(delta.x) < room.x - slack && std::abs(delta.y) < room.y - slack)
                    << one - faces << " crosses " << (other < faces ? "a face" : "a number") << " in frame " << frame;
                ++seen;
            }
        RunFor(0.1);
    }
    EXPECT_GT(seen, 50);
}

TEST_F(GameFixture, TouchHitsTheMonsterDrawnThere)
{
    BattleModeManager& hunt = BattleModeManager::Get();
    hunt.PrepareBattleAsync(BattleType::TOUCH_DUNGEON).Forget();
    RunFor(3);
    BattleDisplay& display = BattleDisplay::Instance();
    int targets = 0;
    for (const BattleUnit& unit : hunt.GetTeam(TeamSide::ENEMY)) {
        if (!unit.IsFighting())
            continue;
        ++targets;
        const auto ray =
            display.GetCamera().GetView().GetRay(display.GetCanvasPosition(unit, unit.GetModel().height / 2));
        EXPECT_TRUE(unit.IsTouchedBy({ray.origin, ray.direction})) << unit.GetModelName();
    }
    EXPECT_GT(targets, 5);
}

} // namespace
} // namespace lantern
