// Manages all screens: the title and the lobby, the screens above them, message boxes and overlays. Screens are opened
// by their class, or from lower layers by their PopupId:
//
//     Open<UIPopupPost>();                      // calls its Reset with these arguments
//     if (auto* post = Opened<UIPopupPost>())   // null unless it is open
//         post->Refresh();
//     ShowMessage(TextId::NoRewardsToClaim);    // a toast message
//
// Timed routines that must outlive their caller run here: StartRoutine(UIManager::Instance().GetTaskScope(), ...).
#pragma once

#include "core/AppTypes.h"
#include "core/Reward.h"
#include "core/ScreenTypes.h"
#include "engine/scene/MonoSingleton.h"
#include "tables/GameText.h"
#include "ui/UIPopupBase.h"

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace lantern {

class MainScreen;
class UIBlockNetwork;
class UIConnectNetwork;
class UIGuideFinger;
class UIMessageGM;
class UIMessageSystem;
class UIScreenFade;

class UIManager : public MonoSingletonT<UIManager>
{
public:
    // Creates the layers, the title and the lobby. To be called again when a session ends: that recreates all screens,
    // which keep texts, selections and input.
    void Init();

    // --- layers, from the bottom up ---
    SceneObject& GetBattle3D() const { return *m_battle3D; }      // the 3D scene: "Lobby", "Map", "Effect"
    SceneObject& GetTfUIEffect() const { return *m_effectLayer; } // damage numbers and health bars
    MainScreen* GetTitle() const { return m_title.Get(); }
    MainScreen* GetLobby() const { return m_lobby.Get(); }
    void SetPopupParent(SceneObject& object) const; // above all others, as large as the canvas
    float GetUIScale() const;

    void ChangeGameScene(GameScene scene);
    GameScene GetGameScene() const { return m_eGameScene; }

    // --- screens ---
    void AddPopupDic(PopupId id, UIPopupBase& screen) { m_popups[id] = screen; }
    UIPopupBase* GetPopupDic(PopupId id) const; // open or closed; none when it was never opened
    UIPopupBase* GetOpenPopup(PopupId id) const;
    int GetPopupCount() const; // open ones, without the damage meter

    template <class T, class... Arguments>
    T* Open(Arguments&&... arguments)
    {
        auto* screen = dynamic_cast<T*>(Load(ClassName<T>()));
        if (screen)
            screen->Reset(std::forward<Arguments>(arguments)...);
        return screen;
    }
    // For dialogs of the platform's services, such as the store or an advert, which have no PopupId.
    template <class T>
    T* OpenAbove()
    {
        return dynamic_cast<T*>(LoadAbove(ClassName<T>()));
    }
    // Shows a message if the screen doesn't exist in this version.
    void OpenScreen(PopupId id);
    // For screens that the player hasn't asked for: opens once no other screen is open and no dungeon battle runs.
    void QueueScreen(PopupId id);
    // Opens the screen without a Reset: the caller fills it. Null if it doesn't exist in this version.
    UIPopupBase* LoadScreen(PopupId id);
    // Opens screens by calling `open`, behind those that are open already.
    void OpenBehind(const std::function<void()>& open);
    // Before a battle. The damage meter and screens that were opened during the previous battle stay open.
    void CloseScreens();
    void RefreshScreen(PopupId id); // if it is open

    // --- messages ---
    void ShowPopupOK(const std::string& text, std::function<void()> callback = {});
    void ShowPopupCancel(const std::string& text, std::function<void()> callback); // while something is waited for
    void ShowPopupYesNo(const std::string& text, std::function<void()> callback = {});
    void ShowPopupVersionUpdate(const std::string& text, std::function<void()> callback = {});
    void ShowPopupBuyComplete(RewardList rewards); // once no message box and no other reward is open
    bool IsMessageOpen() const;                    // a message box or a reward, which the player has to close
    void ShowMessageSystem(const std::string& text, double seconds = 1);
    void ShowMessageGM(const std::string& text, double seconds);
    bool GetMessageSystemActive() const;
    void ShowScreenFadeDark(float seconds);
    bool IsFadingIn() const; // the screen is still fading in
    void ShowGuideFinger(SceneObject& target);

    // --- waiting for the network ---
    // Every operation shows the overlay with its kind when it starts and hides it with the same kind when it ends.
    void ShowBlockNetwork(bool show, NetworkOpKind kind, bool clearAll = false, double timeout = 60,
                          bool spinner = true);
    bool CheckBlockType(NetworkOpKind kind) const;
    bool IsBlocked() const { return m_blockNetwork.Get() != nullptr; } // the network overlay is shown
    void ShowConnectNetwork(bool show);
    // Called when an operation took too long, with a list of those that were outstanding.
    void SetTimeoutHandler(std::function<void(const std::string&)> handler) { m_timeoutHandler = std::move(handler); }
    void ReportTimeout(const std::string& detail);

    void OnUpdate() override;

private:
    UIPopupBase* Load(std::string_view name);
    UIPopupBase* LoadAbove(std::string_view name);
    MainScreen* CreateUI(std::string_view name);
    void FitCanvas();
    void PressBack();
    void RefreshScreens();
    void OpenNextReward();
    void OpenNextQueued();
    std::vector<UIPopupBase*> GetOpenScreens() const; // from the bottom up, without the damage meter
    template <class T>
    T& GetOverlay(WeakRef<T>& overlay);

    GameScene m_eGameScene = GameScene::NONE;
    WeakRef<SceneObject> m_battle3D;
    WeakRef<SceneObject> m_root;
    WeakRef<SceneObject> m_effectLayer;
    WeakRef<SceneObject> m_screenLayer;
    WeakRef<SceneObject> m_popupLayer;
    WeakRef<MainScreen> m_title;
    WeakRef<MainScreen> m_lobby;
    std::map<PopupId, WeakRef<UIPopupBase>> m_popups;
    size_t m_openCount = 0;        // of screens, at the last frame
    double m_secondsToRefresh = 0; // of all open screens
    bool m_bWasBlocked = false;    // in the last frame
    std::vector<PopupId> m_queuedScreens;
    bool m_bWasFree = false;          // a queued screen could have opened in the last frame
    std::deque<RewardList> m_rewards; // to show one after the other

    WeakRef<UIBlockNetwork> m_blockNetwork;
    WeakRef<UIConnectNetwork> m_connectNetwork;
    WeakRef<UIMessageSystem> m_messageSystem;
    WeakRef<UIMessageGM> m_messageGM;
    WeakRef<UIGuideFinger> m_guideFinger;
    WeakRef<UIScreenFade> m_fade;
    int m_blockCount = 0; // outstanding operations
    std::function<void(const std::string&)> m_timeoutHandler;
};

template <class T, class... Arguments>
T* Open(Arguments&&... arguments)
{
    return UIManager::Instance().Open<T>(std::forward<Arguments>(arguments)...);
}

template <class T>
T* Opened()
{
    static const auto id = ParseEnum<PopupId>(ClassName<T>());
    return id ? dynamic_cast<T*>(UIManager::Instance().GetOpenPopup(*id)) : nullptr;
}

// Covers the screen while it exists (RAII), so that the overlay also goes when the flow is cancelled.
class NetworkWait
{
public:
    explicit NetworkWait(NetworkOpKind kind) : m_eKind(kind) { UIManager::Instance().ShowBlockNetwork(true, kind); }
    ~NetworkWait() { UIManager::Instance().ShowBlockNetwork(false, m_eKind); }
    NetworkWait(const NetworkWait&) = delete;

private:
    const NetworkOpKind m_eKind;
};

inline void ShowMessage(TextId text, double seconds = 1)
{
    UIManager::Instance().ShowMessageSystem(GetText(text), seconds);
}

} // namespace lantern
