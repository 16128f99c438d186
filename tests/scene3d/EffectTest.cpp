#include "engine/scene3d/Effect.h"

#include "../core/TempFolder.h"
#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "engine/scene/Scene.h"

#include <fstream>
#include <gtest/gtest.h>

namespace lantern {
namespace {

TEST(Effect, CurvesInterpolateKeysAndSelectFromRanges)
{
    const ParticleCurve chosen{.keys = {{0, 0}, {10, 20}, {4, 4}}};
    EXPECT_FLOAT_EQ(chosen.At(0, 0.5f, 0), 0);
    EXPECT_FLOAT_EQ(chosen.At(0.5f, 0.5f, 0), 15);
    EXPECT_FLOAT_EQ(chosen.At(1, 0.5f, 0), 4);
    const ParticleCurve even{.keys = {{0, 360}}, .isEven = true};
    EXPECT_FLOAT_EQ(even.At(0.3f, 0.9f, 0.25f), 90);
}

TEST(Effect, EndsAfterLoopingIsSwitchedOff)
{
    const auto assets = Paths::Get().assets;
    const TempFolder folder;
    Paths::Get().assets = folder.path;
    std::filesystem::create_directories(Paths::Get().assets / "effects");
    std::ofstream(Paths::Get().assets / "effects/effects.json") << R"({
        "Spark": {"seconds": 0.5, "layers": [{"picture": "dot.flame", "count": 2, "x": [0, [10, 20]]}]},
        "Dome": {"seconds": 0.5, "loop": true, "layers": [{"picture": "dot.flame"}]}})";

    auto& spark = Scene::Get().GetRoot().AddChild("Spark").AddComponent<Effect>();
    auto& dome = Scene::Get().GetRoot().AddChild("Dome").AddComponent<Effect>();
    const auto wait = [](int tenths) {
        for (int i = 0; i < tenths; ++i) {
            Clock::Get().Advance(0.1);
            Scene::Get().Update();
        }
    };
    spark.Play("Spark");
    spark.SetSpeed(2);
    dome.Play("Dome");
    wait(2);
    EXPECT_FALSE(spark.IsOver());
    wait(1);
    EXPECT_TRUE(spark.IsOver());
    wait(20);
    EXPECT_FALSE(dome.IsOver());
    dome.SetSpeed(1e8f); // months later, time is still exact enough
    wait(1);
    dome.SetSpeed(1);
    dome.SetLooping(false);
    wait(4);
    EXPECT_FALSE(dome.IsOver());
    wait(2);
    EXPECT_TRUE(dome.IsOver());
    spark.Play("Unknown");
    EXPECT_TRUE(spark.IsOver());

    Scene::Get().Clear();
    Paths::Get().assets = assets;
}

} // namespace
} // namespace lantern
