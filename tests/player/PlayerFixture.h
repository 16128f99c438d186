// A new player with the shipped tables on a fixed date, with a host that records its calls.
#pragma once

#include "core/Random.h"
#include "engine/device/Clock.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/RewardGrant.h"
#include "tables/TableManager.h"

#include <gtest/gtest.h>
#include <string>
#include <vector>

namespace lantern {

// Answers the player's calls without a real app and keeps what tests want to check. The save
// methods and ApplyRewardsAsync raise the same flag, so bSaved tells that a save was asked for,
// not which kind. Flags stay set until a test clears them.
class RecordingHost : public PlayerHost
{
public:
    explicit RecordingHost(PlayerData& player) : m_player(player) {}

    Task<> SaveAsync() override
    {
        bSaved = true;
        co_return;
    }
    void SaveInBackground() override { bSaved = true; }
    void ScheduleSave(SaveKind) override { bSaved = true; }
    Task<RewardList> ApplyRewardsAsync(RewardList rewards, RewardAddType source, bool) override
    {
        bSaved = true;
        // Rewards really reach the player, so tests can check the goods afterwards.
        co_return GrantRewards(m_player, std::move(rewards), source);
    }
    void ShowMessageSystem(std::string text, double) override { messages.push_back(std::move(text)); }
    void ShowPopupOK(std::string text) override { messages.push_back(std::move(text)); }
    void OpenScreen(PopupId screen) override { opened.push_back(screen); }
    Task<bool> ShowAdvertAsync() override { co_return true; }
    void RecalcStats() override { bRecalculated = true; }

    bool bSaved = false;
    std::vector<std::string> messages;
    std::vector<PopupId> opened;
    bool bRecalculated = false;

private:
    PlayerData& m_player;
};

class PlayerFixture : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        // A static local is initialised once per program, so the suites share the tables. The
        // comma turns the call into a bool that can be stored.
        [[maybe_unused]] static const bool loaded = (Tables().Load(LanguageType::ENG), true); // takes a second or two
    }

    PlayerFixture()
    {
        using namespace std::chrono;
        // Clock, seed and host are set before ResetAll, so that whatever the reset takes from them
        // is the same in each test.
        Clock::Get().SetUtcNow(sys_days{2026y / December / 25} + 10h + 15min);
        Random::Get().Seed(1);
        player.SetHost(&host);
        player.ResetAll();
    }

    // Counts from the time set last, so calls add up: 10:15 and 14 hours give 00:15 on the next
    // day.
    void SkipHours(int hours) { Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::hours(hours)); }

    PlayerData player;
    // Must stay below player, because its initialiser binds a reference to it.
    RecordingHost host{player};
};

} // namespace lantern
