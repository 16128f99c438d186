// Implements CloudHost with the game's screens, sounds and battle.
#pragma once

#include "cloud/CloudHost.h"

namespace lantern {

class UILobby;
class UITitle;

class GameHost : public CloudHost
{
public:
    using CloudHost::CloudHost;

    // --- the screen ---
    void ShowMessageSystem(std::string text, double seconds) override;
    void ShowMessageGM(std::string text, double seconds) override;
    void ShowPopupOK(std::string text) override;
    void ShowPopupBuyComplete(RewardList rewards) override;
    void ShowQuitMessage(std::string text) override;
    void OpenScreen(PopupId screen) override;
    void RefreshScreen(PopupId screen) override;
    void RefreshLobby(LobbyPart part) override;
    void RefreshDots() override;
    void PlaySound(SoundId sound) override;
    Task<bool> ShowAdvertAsync() override;

    // --- the party in battle ---
    void RecalcStats() override;
    void RespawnTeam() override;
    std::vector<ArenaUserCharEntry> GetTeam(std::optional<int> globalArenaDeck) override;

    // --- the session ---
    void ShowBlockNetwork(bool bShow, NetworkOpKind kind) override;
    void ClosePopupOK(const std::string& text) override;
    Task<> AwaitIdlePlayerAsync() override;
    void RestartWithMessage(NetworkErrorKind error) override;
    bool ShowFixableError(const std::exception& error, bool bPlaying) override;
    void ShowPopupVersionUpdate(std::string text) override;
    void ShowPopupBlockUser() override;
    void SetStartText() override;
    void EnterLobby() override;
    void StartPurchases() override;
};

} // namespace lantern
