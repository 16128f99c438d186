// What the records ask for, answered by the cloud store; and what the cloud store itself needs of the screen. The game
// derives its host from this class, fills in the rest and gives it to CloudStoreService::Init.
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

    virtual void ClosePopupOK(const std::string& /*text*/) {} // if it still says that

    // An operation has failed, the player's session is over, and all its flows have ended. A box says so; its button
    // leads to the title.
    virtual void RestartWithMessage(NetworkErrorKind /*error*/) {}

    // The same for what the player can do something about, such as a full disk: he is told what. While he plays, the
    // game goes on behind the box. False for everything else; then nothing is said.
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
