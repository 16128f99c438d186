// Interface of the application services that the player's records use: saves, rewards, messages, screens, adverts, the
// party in battle and other players. By default, all do nothing: records work without the application in tests and
// tools.
//
// A failed task also cancels the task that awaits it: code after a co_await runs only after a success. So change the
// records first, await the save, then show the result.
#pragma once

#include "core/AppTypes.h"
#include "core/BattleTypes.h"
#include "core/Reward.h"
#include "core/ScreenTypes.h"
#include "engine/async/Task.h"
#include "engine/documents/Document.h"
#include "player/DrawTransaction.h"

#include <optional>
#include <string>
#include <type_traits>
#include <vector>

namespace lantern {

// Elements of the lobby that show data of the player.
LANTERN_ENUM(LobbyPart, NONE = -1, GOODS, EXP, NICKNAME, PROFILE, CHAR_SLOTS, GUIDE, HOT_TIME, AUTO_BOSS, GUILD, CHAT,
             MAX);

class ArenaUserCharEntry;

class PlayerHost
{
public:
    virtual ~PlayerHost() = default;

    // --- saving ---

    // Saves everything that has changed while the network overlay covers the screen. If the world is unreachable, the
    // overlay closes, but the task waits until it is saved.
    virtual Task<> SaveAsync() { co_return; }
    // The same for a match, which must not block the player: returns after a timeout, and saves later.
    virtual Task<> SaveWithTimeoutAsync() { return SaveAsync(); }
    // Also for a match: returns after a timeout, while the work continues.
    virtual Task<> AwaitWithTimeoutAsync(Task<> work) { co_await work; }
    // Saves without overlay; doesn't wait for the result.
    virtual void SaveInBackground() {}
    // Debounced save, a second after the last call: for buttons that repeat while held.
    virtual void ScheduleSave(SaveKind /*kind*/) {}

    // Grants the rewards, saves them, and shows them. Mark their source as claimed before the call, so that it is saved
    // with them, and a second tap grants nothing. Returns the rewards as the player got them, see GrantRewards.
    virtual Task<RewardList> ApplyRewardsAsync(RewardList rewards, RewardAddType /*source*/, bool /*bPopup*/ = true)
    {
        co_return rewards;
    }

    // Runs `draw` as a transaction and returns its result; see DrawTransaction. Throws TaskCancelled before any payment
    // if the world is unreachable or another draw isn't saved yet. Cancel it with the objects that `draw` uses:
    // DrawAsync(draw).CancelWith(GetTaskScope()).
    template <class Draw>
    Task<std::invoke_result_t<Draw&, DrawTransaction&>> DrawAsync(Draw draw);
    // False while the world is unreachable, after a message to the player. Call it before an advert.
    virtual bool CheckWorldReachable() { return true; }
    // Waits until the world responds and has all earlier saves.
    virtual Task<> ConfirmWorldReachableAsync() { co_return; }
    // Waits until the player is idle: in no dungeon, with no message, reward or dialogue to close, and without input
    // for a second. For results that arrive late.
    virtual Task<> AwaitIdlePlayerAsync() { co_return; }

    // --- the screen ---

    virtual void ShowMessageSystem(std::string /*text*/, double /*seconds*/ = 1) {} // a toast
    virtual void ShowMessageGM(std::string /*text*/, double /*seconds*/) {}         // a message of the operators
    virtual void ShowPopupOK(std::string /*text*/) {}
    virtual void ShowPopupBuyComplete(RewardList /*rewards*/) {} // that were granted before
    virtual void ShowQuitMessage(std::string /*text*/) {}        // with a quit button only

    virtual void OpenScreen(PopupId /*screen*/) {}    // once the player has closed all others
    virtual void RefreshScreen(PopupId /*screen*/) {} // if it is open
    virtual void RefreshLobby(LobbyPart /*part*/) {}
    virtual void RefreshDots() {} // notification badges, after anything became claimable or was claimed
    virtual void PlaySound(SoundId /*sound*/) {}

    // Shows a rewarded advert; true if it was watched to the end. With the ad-free product, true without an advert.
    virtual Task<bool> ShowAdvertAsync() { co_return false; }

    // --- the party in battle ---

    virtual void RecalcStats() {} // after every change of a stat bonus
    virtual void RespawnTeam() {} // after a change of the deck
    // The party as an opponent for other players: a deck of the global arena, or the current one.
    virtual std::vector<ArenaUserCharEntry> GetTeam(std::optional<int> globalArenaDeck);

    // --- other players ---

    virtual Task<> LoadGuildAsync() { co_return; } // and its war
    // Saves the player's entry in the guild; with `bTarget` also the attacked position on the war map.
    virtual Task<> SaveGuildMemberAsync(bool /*bTarget*/) { co_return; }
    virtual Task<> SaveArenaEntryAsync(BattleType /*arena*/) { co_return; } // the party for other players' matches

    // Matchmaking: arena entries with a rating near the player's, in any order.
    virtual Task<std::vector<Document>> QueryOpponentsAsync(BattleType /*arena*/, int /*ratingGap*/) { co_return {}; }
    // The leaderboard document with this name; nullopt if missing.
    virtual Task<std::optional<Document>> ReadRankingAsync(BattleType /*ranking*/, std::string /*name*/)
    {
        co_return std::nullopt;
    }

protected:
    // Saves a draw. True if that took so long that the player may be busy with something else.
    virtual Task<bool> SaveDrawAsync()
    {
        co_await SaveAsync();
        co_return false;
    }

private:
    bool m_bDrawing = false;
};

template <class Draw>
Task<std::invoke_result_t<Draw&, DrawTransaction&>> PlayerHost::DrawAsync(Draw draw)
{
    struct Guard
    {
        explicit Guard(bool& flag) : flag(flag) { flag = true; }
        Guard(const Guard&) = delete;
        ~Guard() { flag = false; }
        bool& flag;
    };
    if (!CheckWorldReachable() || m_bDrawing)
        throw TaskCancelled{};
    std::optional<Guard> guard(std::in_place, m_bDrawing);
    co_await ConfirmWorldReachableAsync();
    DrawTransaction transaction;
    auto result = draw(transaction);
    const bool bLate = co_await SaveDrawAsync();
    guard.reset(); // a running match may end with another draw, before this one is shown
    if (bLate)
        co_await AwaitIdlePlayerAsync();
    co_return result;
}

} // namespace lantern
