// Resets date, random numbers, profile and world before each test. With --gtest_shuffle the date and the random numbers
// depend on the seed, which finds tests that pass only on some days:
//
//     build/test/test_screens --gtest_shuffle --gtest_random_seed=7
#include "core/Random.h"
#include "core/TempFolder.h"
#include "engine/device/Clock.h"
#include "engine/device/Paths.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <optional>

namespace lantern {
namespace {

class ResetBeforeTest : public testing::EmptyTestEventListener
{
public:
    ResetBeforeTest()
    {
        using std::filesystem::perms;
        setenv("TMPDIR", m_all.path.c_str(), 1);
        setenv("TZ", "NPT-5:45", 1); // finds local times that should be UTC
        permissions(m_all.path,
                    perms::owner_all | perms::group_exec | perms::others_exec); // some tests run as other users
    }

private:
    void OnTestStart(const testing::TestInfo&) override
    {
        using namespace std::chrono;
        const int seed = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
        Clock::Get().SetUtcNow(sys_days{2026y / December / 25} + 10h + 15min + hours(seed * 37 % (4 * 365 * 24)));
        Random::Get().Seed(seed + 1);
        m_own.emplace();
        Paths::Get().profile = m_own->path / "profile";
        Paths::Get().world = m_own->path / "world";
    }

    const TempFolder m_all; // of tests and their processes, of which some are killed
    std::optional<TempFolder> m_own;
};

[[maybe_unused]] const bool g_added =
    (testing::UnitTest::GetInstance()->listeners().Append(new ResetBeforeTest), true); // which deletes it

} // namespace
} // namespace lantern
