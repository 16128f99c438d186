// Whether one sees who fights, when a full party strikes the same boss.
#include "ui/battle/ElbowRoom.h"

#include "battle/BattleModeManager.h"
#include "battle/ModelInfo.h"
#include "engine/world/WorldThing.h"
#include "GameFixture.h"
#include "ui/battle/BattleCamera.h"
#include "ui/battle/BattleDisplay.h"

namespace lantern {
namespace {

TEST_F(GameFixture, SixteenHeroesShowTheirFacesAndLeaveTheBossItsSide)
{
    BattleModeManager& fight = BattleModeManager::Get();
    fight.PrepareBattleAsync(BattleType::WORLDBOSS).Forget();
    ElbowRoom room;
    for (int frame = 0; frame < 600; ++frame) {
        fight.Tick(1.0 / 60, 1.0 / 60);
        room.Arrange(fight, 1.0f / 60, frame == 0);
    }
    const auto findPlace = [&room](const BattleUnit& unit) { return unit.GetPosition() + room.GetShift(unit); };

    // What stands farther away is seen higher up.
    const auto hides = [&](const BattleUnit& front, const BattleUnit& back) {
        constexpr float face = 0.6f; // of the height
        const Vec3 way = findPlace(back) - findPlace(front);
        const float height = way.z * SeenFromAbove + face * back.GetModel().height * room.GetSize(back);
        return way.z > 0 && std::abs(way.x) < 0.3f * room.GetSize(front) &&
               height < front.GetModel().height * room.GetSize(front);
    };
    BattleTeam& party = fight.GetTeam(TeamSide::PLAYER);
    const BattleUnit& boss = *fight.GetTeam(TeamSide::ENEMY).begin();
    ASSERT_TRUE(boss.IsFighting());
    int heroes = 0;
    for (const BattleUnit& hero : party) {
        if (!hero.IsFighting())
            continue;
        ++heroes;
        EXPECT_LT(findPlace(hero).x, findPlace(boss).x) << hero.GetModelName();
        for (const BattleUnit& other : party)
            if (&other != &hero && other.IsFighting())
                EXPECT_FALSE(hides(other, hero)) << other.GetModelName() << " hides " << hero.GetModelName();
    }
    EXPECT_EQ(heroes, 16);
}

TEST_F(GameFixture, AFingerStrikesWhomItTouches)
{
    BattleModeManager& hunt = BattleModeManager::Get();
    hunt.PrepareBattleAsync(BattleType::TOUCH_DUNGEON).Forget();
    Frames(3);
    BattleDisplay& display = BattleDisplay::Instance();
    int prey = 0;
    for (const BattleUnit& unit : hunt.GetTeam(TeamSide::ENEMY)) {
        if (!unit.IsFighting())
            continue;
        ++prey;
        const auto ray = display.GetCamera().GetView().GetRay(display.FindPlace(unit, unit.GetModel().height / 2));
        EXPECT_TRUE(unit.IsTouchedBy({ray.origin, ray.direction})) << unit.GetModelName();
    }
    EXPECT_GT(prey, 5);
}

} // namespace
} // namespace lantern
