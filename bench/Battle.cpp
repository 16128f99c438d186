// Cost of the battle simulation: one step of a full battle, an hour of stages, and allocations, of which there must be
// none.
#include "battle/BattleModeManager.h"
#include "battle/PlayerBattleHost.h"
#include "core/constants/Party.h"
#include "GameTables.h"
#include "Limits.h"
#include "player/PlayerData.h"
#include "player/PlayerFile.h"
#include "player/UserStateFlags.h"
#include "tables/TableManager.h"

#include <cstdlib>
#include <new>

namespace {
std::size_t allocations = 0;
}

void* operator new(std::size_t size)
{
    ++allocations;
    if (void* memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept
{
    std::free(memory);
}

void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}

namespace lantern {

// A party of sixteen heroes of the highest rarity, against monsters of the given level.
class BenchHost : public BattleHost
{
public:
    BenchHost(double attack, double hp, std::int64_t level) : m_level(level)
    {
        for (int i = 0; i < GameConstants::TeamUnitCount; ++i)
            m_party.push_back(
                {.slot = i, .charId = 40401 + i, .stats = {{attack, 0, hp, 0, 10, 50, 100, 50, 0, 0, 0, 0, 0, 0}}});
    }
    std::vector<PartyMember> GetParty(TeamSide, BattleType, int) override { return m_party; }
    int GetMainChar(BattleType, int) override { return m_party.front().charId; }
    BattleStage GetStage(BattleType) override
    {
        return {.level = m_level, .monster1 = 41000, .monster2 = 41001, .boss = 41002};
    }

private:
    std::vector<PartyMember> m_party;
    std::int64_t m_level;
};

// A full battle with active skills, in which no unit dies.
class FullBattle
{
public:
    FullBattle()
    {
        LoadTablesOnce();
        m_battle.SetHost(&m_host);
        Begin();
    }

    void Step()
    {
        if (m_battle.GetRemainTime() < 1)
            Begin();
        m_battle.Step();
    }
    bool IsFull()
    {
        for (const TeamSide side : {TeamSide::PLAYER, TeamSide::ENEMY})
            if (!std::ranges::all_of(m_battle.GetTeam(side), &BattleUnit::IsFighting))
                return false;
        return true;
    }

private:
    void Begin()
    {
        m_battle.PrepareBattleAsync(BattleType::ADVENTURE).Forget();
        for (int i = 0; i < 300; ++i)
            m_battle.Step();
    }

    BenchHost m_host{1, 1e15, 1000};
    BattleModeManager m_battle{1};
};

static void BattleStep(benchmark::State& state)
{
    FullBattle battle;
    for (auto _ : state)
        battle.Step();
    if (!battle.IsFull())
        state.SkipWithError("a unit was defeated");
}
LIMIT(BattleStep, 0.035, "ms");

static void BattleMemory(benchmark::State& state)
{
    FullBattle battle;
    for (int i = 0; i < 1000; ++i)
        battle.Step();
    const std::size_t before = allocations;
    for (int i = 0; i < 600; ++i)
        battle.Step();
    state.counters["allocations"] = static_cast<double>(allocations - before);
    for (auto _ : state)
        battle.Step();
}
LIMIT(BattleMemory, 0, "allocations");

// With the player's real records, rewards and quest counters.
static void BattleHour(benchmark::State& state)
{
    LoadTablesOnce();
    for (auto _ : state) {
        PlayerData player;
        LoadPlayer(player, ReadPlayerFile("late"));
        player.StateFlags().SetAutoBoss(true);
        PlayerBattleHost host(player);
        BattleModeManager battle(1);
        battle.SetHost(&host);
        battle.ReturnToLobby();
        for (int i = 0; i < 3600 * 60; ++i)
            battle.Step();
    }
}
LIMIT(BattleHour, 8000, "ms");

} // namespace lantern
