// Interface between the cloud store and its callers: implements the part of PlayerHost that needs the cloud store, and
// declares what the cloud store needs of the screens. The game derives its host from this class and passes it to
// CloudStoreService::Init.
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

    Task<> SaveAsync() override;
    Task<> SaveWithTimeoutAsync() override;
    Task<> AwaitWithTimeoutAsync(Task<> work) override;
    void SaveInBackground() override;
    void ScheduleSave(SaveKind kind) override;
    Task<RewardList> ApplyRewardsAsync(RewardList rewards, RewardAddType source, bool bPopup) override;
    Task<> LoadGuildAsync() override;
    Task<> SaveGuildMemberAsync(bool bTarget) override;
    Task<> SaveArenaEntryAsync(BattleType arena) override;
    Task<std::vector<Document>> QueryOpponentsAsync(BattleType arena, int ratingGap) override;
    Task<std::optional<Document>> ReadRankingAsync(BattleType ranking, std::string name) override;
    bool CheckWorldReachable() override;
    Task<> ConfirmWorldReachableAsync() override;

    // --- implemented by the game ---

    // The overlay that blocks the screen while the player waits. Each operation shows it at its start and hides it at
    // its end, with the same kind; it stays while any operation runs.
    virtual void ShowBlockNetwork(bool /*bShow*/, NetworkOpKind /*kind*/) {}

    virtual void ClosePopupOK(const std::string& /*text*/) {} // if it still shows this text

    // After an error that has ended the session and all its flows: a message, whose button leads to the title.
    virtual void RestartWithMessage(NetworkErrorKind /*error*/) {}

    // For an error that the player can fix, such as a full disk: a message says how. During play the game continues
    // behind it. False, without a message, for all other errors.
    virtual bool ShowFixableError(const std::exception& /*error*/, bool /*bPlaying*/) { return false; }

    virtual void ShowPopupVersionUpdate(std::string /*text*/) {} // a message whose button leads to the store
    virtual void ShowPopupBlockUser() {}                         // operators have blocked this account

    virtual void SetStartText() {}   // the player's document was read
    virtual void EnterLobby() {}     // the player is loaded
    virtual void StartPurchases() {} // purchases may be delivered from now on

protected:
    Task<bool> SaveDrawAsync() override;

private:
    CloudStoreService& m_cloud;
};

} // namespace lantern
