// Implements what the records need of the cloud store, and declares what the cloud store needs of the screens. The game
// derives its host from this class, implements the rest and gives it to CloudStoreService::Init.
#pragma once

#include "core/AppTypes.h"
#include "player/PlayerHost.h"

#include <exception>

namespace lantern {

class CloudStoreService;

class CloudHost : public PlayerHost
{
public:
    explicit CloudHost(CloudStoreService& cloud) : m_cloud(cloud) {}

    Task<> SaveAsync(UserParts parts) override;
    Task<> SaveWithTimeoutAsync(UserParts parts) override;
    Task<> AwaitWithTimeoutAsync(Task<> work) override;
    void SaveInBackground(UserParts parts) override;
    void ScheduleSave(SaveKind kind) override;
    Task<RewardList> ApplyRewardsAsync(RewardList rewards, RewardAddType source, bool bPopup) override;
    Task<> LoadGuildAsync() override;
    Task<> SaveGuildMemberAsync(bool bTarget) override;
    Task<> SaveArenaEntryAsync(BattleType arena) override;
    Task<std::vector<Document>> QueryOpponentsAsync(BattleType arena, int ratingGap) override;
    Task<std::optional<Document>> ReadRankingAsync(BattleType ranking, std::string name) override;
    bool CheckWorldReachable() override;

    // --- for the game to fill ---

    // The overlay that covers the screen while the player waits. Every operation shows it when it starts and hides it
    // with the same kind when it ends, well or badly; it goes once all of them have.
    virtual void ShowBlockNetwork(bool /*bShow*/, NetworkOpKind /*kind*/) {}

    virtual void ClosePopupOK(const std::string& /*text*/) {} // if it still shows this text

    // An operation has failed, the player's session is over, and all its flows have ended. A box says so; its button
    // leads to the title.
    virtual void RestartWithMessage(NetworkErrorKind /*error*/) {}

    // The same for an error that the player can fix, such as a full disk: the box says how. During play the game goes
    // on behind it. False, without a box, for all other errors.
    virtual bool ShowFixableError(const std::exception& /*error*/, bool /*bPlaying*/) { return false; }

    virtual void ShowPopupVersionUpdate(std::string /*text*/) {} // a box whose button leads to the store
    virtual void ShowPopupBlockUser() {}                         // the operators have closed this account

    virtual void SetStartText() {}   // the player's document has been read
    virtual void EnterLobby() {}     // the records are filled: the title makes way
    virtual void StartPurchases() {} // all is loaded and settled: what was paid for may be delivered

protected:
    Task<> ConfirmWorldReachableAsync() override;
    Task<bool> SaveDrawAsync(UserParts parts) override;

private:
    CloudStoreService& m_cloud;
};

} // namespace lantern
