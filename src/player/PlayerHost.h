// What the player's records need of everything above them: saves, rewards, messages, screens, the party in battle.
//
// Everything here does nothing by default, so that records work alone, in tests and in tools. The game gives its own
// host to PlayerData::SetHost.
//
// A task that fails ends the flow that awaits it: code after a co_await runs only when that has succeeded. So change
// the records first, await the save, then show the result.
#pragma once

#include "core/BattleTypes.h"
#include "core/Reward.h"
#include "core/ScreenTypes.h"
#include "engine/async/Task.h"
#include "engine/documents/Document.h"
#include "player/DrawTransaction.h"
#include "player/UserParts.h"

#include <optional>
#include <string>
#include <type_traits>
#include <vector>

namespace lantern {

// Pieces of the lobby that show something of the player.
LANTERN_ENUM(LobbyPart, NONE = -1, GOODS, EXP, NICKNAME, PROFILE, CHAR_SLOTS, GUIDE, HOT_TIME, AUTO_BOSS, GUILD, CHAT,
             MAX);

class ArenaUserCharEntry;

class PlayerHost
{
public:
    virtual ~PlayerHost() = default;

    // --- saving ---

    // Writes these parts of the player while the network overlay covers the screen. While the world is unreachable,
    // only the overlay goes: the flow waits until they are saved.
    virtual Task<> SaveAsync(UserParts /*parts*/) { co_return; }
    // The same for a match, which must not keep the player: after a timeout the flow goes on, and the save follows.
    virtual Task<> SaveWithTimeoutAsync(UserParts parts) { return SaveAsync(parts); }
    // For a match, too: goes on after a while though the work isn't done.
    virtual Task<> AwaitWithTimeoutAsync(Task<> work) { co_await work; }
    // The same without overlay, and without waiting for it.
    virtual void SaveInBackground(UserParts /*parts*/) {}
    // Saves a second after the last call: for buttons that are held.
    virtual void ScheduleSave(SaveKind /*kind*/) {}

    // Gives the player the rewards, saves them together with the parts that their source has changed, and shows them.
    // Mark what was claimed before: then a second tap finds nothing. The result is what the player got in the end, with
    // heroes drawn and stage gold counted.
    virtual Task<RewardList> ApplyRewardsAsync(RewardList rewards, RewardAddType /*source*/, bool /*bPopup*/ = true)
    {
        co_return rewards;
    }

    // Runs `draw`, saves what it has changed and returns its result; see DrawTransaction. Throws TaskCancelled before
    // anything is paid when the world is unreachable or another draw isn't saved yet. `owner`: the draw is cancelled
    // with this scope; pass that of the objects which `draw` uses.
    template <class Draw>
    Task<std::invoke_result_t<Draw&, DrawTransaction&>> DrawAsync(Draw draw,
                                                                  TaskScope owner = Scheduler::Get().Session());
    // False while the world is unreachable; a box says so. To be called before an advert.
    virtual bool CheckWorldReachable() { return true; }
    // Returns once the player is idle: in no dungeon, with no reward on the screen, and without input for a second. For
    // results that arrive long after they were asked for.
    virtual Task<> AwaitIdlePlayerAsync() { co_return; }

    // --- the screen ---

    virtual void ShowMessageSystem(std::string /*text*/, double /*seconds*/ = 1) {} // a line that fades by itself
    virtual void ShowMessageGM(std::string /*text*/, double /*seconds*/) {}         // an announcement by the operators
    virtual void ShowPopupOK(std::string /*text*/) {}
    virtual void ShowPopupBuyComplete(RewardList /*rewards*/) {} // rewards that are already the player's
    virtual void ShowQuitMessage(std::string /*text*/) {}        // a box whose only button quits

    virtual void OpenScreen(PopupId /*screen*/) {}    // as soon as the player has closed all others
    virtual void RefreshScreen(PopupId /*screen*/) {} // when it is open
    virtual void RefreshLobby(LobbyPart /*part*/) {}
    virtual void RefreshDots() {} // something may have become ready to claim, or has been claimed
    virtual void PlaySound(SoundId /*sound*/) {}

    // Shows an advert; true once it has earned its reward. With the ad-free product, true at once.
    virtual Task<bool> ShowAdvertAsync() { co_return false; }

    // --- the party in battle ---

    virtual void RecalcStats() {} // after every change that feeds the stats
    virtual void RespawnTeam() {} // after a change of the deck
    // The player's party as others would meet it: of a deck of the global arena, or the one that fights now.
    virtual std::vector<ArenaUserCharEntry> GetTeam(std::optional<int> globalArenaDeck);

    // --- other players ---

    virtual Task<> LoadGuildAsync() { co_return; } // the player's guild and its war, as they are now
    // The player's own entry in the guild; with `bTarget` also the place on the war's map that is attacked.
    virtual Task<> SaveGuildMemberAsync(bool /*bTarget*/) { co_return; }
    virtual Task<> SaveArenaEntryAsync(BattleType /*arena*/) { co_return; } // the party as others will meet it

    // Arena entries with a rating near the player's own, in any order.
    virtual Task<std::vector<Document>> QueryOpponentsAsync(BattleType /*arena*/, int /*ratingGap*/) { co_return {}; }
    // The ranking document of that name; nothing when there is none.
    virtual Task<std::optional<Document>> ReadRankingAsync(BattleType /*ranking*/, std::string /*name*/)
    {
        co_return std::nullopt;
    }

protected:
    // Returns when the world answers and has all earlier saves.
    virtual Task<> ConfirmWorldReachableAsync() { co_return; }
    // Saves what was drawn. True when that took so long that the player may have turned to other things.
    virtual Task<bool> SaveDrawAsync(UserParts parts)
    {
        co_await SaveAsync(parts);
        co_return false;
    }

private:
    bool m_bDrawing = false;
};

template <class Draw>
Task<std::invoke_result_t<Draw&, DrawTransaction&>> PlayerHost::DrawAsync(Draw draw, TaskScope /*owner*/)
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
    const bool bLate = co_await SaveDrawAsync(transaction.dirtyParts);
    guard.reset(); // a running match may end with another draw, before this one is shown
    if (bLate)
        co_await AwaitIdlePlayerAsync();
    co_return result;
}

} // namespace lantern
