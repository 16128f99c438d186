#include "ui/UIManager.h"

#include "battle/BattleModeManager.h"
#include "core/constants/Assets.h"
#include "core/LogUtil.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/ui/KeyInput.h"
#include "engine/ui/PointerInput.h"
#include "player/PlayerData.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/components/LayoutComponents.h"
#include "ui/MainScreen.h"
#include "ui/messages/UIBlockNetwork.h"
#include "ui/messages/UIConnectNetwork.h"
#include "ui/messages/UIGuideFinger.h"
#include "ui/messages/UIMessage.h"
#include "ui/messages/UIPopupBuyComplete.h"
#include "ui/messages/UIPopupConfirm.h"
#include "ui/messages/UIScreenFade.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"

#include <ranges>
#include <utility>

namespace lantern {

namespace {

constexpr double RefreshInterval = 1;

// A layer as large as its parent.
SceneObject& AddLayer(SceneObject& parent, std::string name)
{
    SceneObject& layer = parent.AddChild(std::move(name));
    layer.SetAnchors({0, 0}, {1, 1});
    return layer;
}

} // namespace

void UIManager::Init()
{
    RegisterLayoutComponents();
    ObjectManager::Instance().Clear();
    for (const WeakRef<SceneObject>& old : {m_battle3D, m_root})
        if (old)
            old->Destroy();
    SceneObject& scene = Scene::Get().GetRoot();
    SceneObject& battle = scene.AddChild("Battle3D");
    for (const char* name : {"Map", "Lobby", "Effect"})
        battle.AddChild(name);
    battle.AddComponent<BattleDisplay>();
    battle.SetActive(false);
    m_battle3D = battle;

    SceneObject& root = scene.AddChild("UIRoot");
    m_root = root;
    m_effectLayer = AddLayer(root, "TfEffect");
    for (const char* name : {"HpBars", "OwnNumbers", "Skills", "Numbers"})
        AddLayer(*m_effectLayer, name);
    m_screenLayer = AddLayer(root, "UIParent");
    m_popupLayer = AddLayer(root, "PopupParent");
    FitCanvas();

    m_title = CreateUI("UITitle");
    m_lobby = CreateUI("UILobby");
}

MainScreen* UIManager::CreateUI(std::string_view name)
{
    const ScreenClass* screen = FindScreenClass(name);
    if (!screen) {
        LogUtil::Log("CreateUI Error: {}", name);
        return nullptr;
    }
    SceneObject& object = Layouts::Get().Create(fmt::format("Main/{}", name), *m_screenLayer);
    object.SetActive(false);
    return dynamic_cast<MainScreen*>(&screen->attach(object));
}

// Windows of another shape have a larger canvas.
void UIManager::FitCanvas()
{
    m_root->SetSizeDelta(Window::Get().GetView().size);
}

void UIManager::SetPopupParent(SceneObject& object) const
{
    object.SetParent(*m_popupLayer);
    object.SetPosition(Vec3{});
    object.SetScale(1);
    object.SetAnchors({0, 0}, {1, 1});
    object.SetSizeDelta({});
}

float UIManager::GetUIScale() const
{
    return m_root ? m_root->GetScale().x : 1;
}

void UIManager::ChangeGameScene(GameScene scene)
{
    m_eGameScene = scene;
    if (scene == GameScene::TITLE) {
        m_queuedScreens.clear();
        m_rewards.clear();
    }
    for (MainScreen* screen : {m_title.Get(), m_lobby.Get()})
        if (screen)
            screen->GetObject().SetActive(false);
    m_battle3D->SetActive(false);
    MainScreen* screen = scene == GameScene::LOBBY   ? m_lobby.Get()
                         : scene == GameScene::TITLE ? m_title.Get()
                                                     : nullptr;
    if (!screen)
        return;
    SoundService::Instance().StopBgm(); // so that it restarts
    SoundService::Instance().PlaySound(scene == GameScene::LOBBY ? SoundId::BGM_LOBBY : SoundId::BGM_TITLE);
    screen->GetObject().SetActive(true);
    screen->Reset();
    m_battle3D->SetActive(scene == GameScene::LOBBY);
}

// --- screens ---

UIPopupBase* UIManager::Load(std::string_view name)
{
    auto* screen = dynamic_cast<UIPopupBase*>(ObjectManager::Instance().LoadUI(GameConstants::ResPathUIPopup, name));
    if (const auto id = ParseEnum<PopupId>(name); screen && id) {
        AddPopupDic(*id, *screen);
        screen->SetOpenedInBattle(BattleModeManager::Get().IsInDungeon());
    }
    // The sleep screen and messages stay in front of whatever else opens.
    for (const PopupId id : {PopupId::UIPopupSleep, PopupId::UIPopupConfirm})
        if (UIPopupBase* top = GetOpenPopup(id))
            top->GetObject().MoveToFront();
    return screen;
}

UIPopupBase* UIManager::LoadAbove(std::string_view name)
{
    auto* dialog = dynamic_cast<UIPopupBase*>(ObjectManager::Instance().LoadUI(GameConstants::ResPathUICommon, name));
    if (dialog)
        AddPopupDic(PopupId::None, *dialog);
    return dialog;
}

UIPopupBase* UIManager::GetPopupDic(PopupId id) const
{
    const auto found = m_popups.find(id);
    return found == m_popups.end() ? nullptr : found->second.Get();
}

UIPopupBase* UIManager::GetOpenPopup(PopupId id) const
{
    UIPopupBase* screen = GetPopupDic(id);
    return screen && screen->IsOpen() ? screen : nullptr;
}

std::vector<UIPopupBase*> UIManager::GetOpenScreens() const
{
    std::vector<UIPopupBase*> screens;
    for (const auto& object : m_popupLayer->GetChildren())
        if (auto* screen = object->GetComponent<UIPopupBase>();
            screen && screen->IsOpen() && screen != GetPopupDic(PopupId::UIPopupDPS))
            screens.push_back(screen);
    return screens;
}

int UIManager::GetPopupCount() const
{
    return static_cast<int>(GetOpenScreens().size());
}

void UIManager::OpenScreen(PopupId id)
{
    const ScreenClass* screenClass = FindScreenClass(EnumName(id));
    if (!screenClass || !screenClass->reset)
        return ShowMessageSystem(GetText(TextId::FeatureMaintenance));
    if (UIPopupBase* screen = Load(screenClass->name))
        screenClass->reset(*screen);
}

// Not opened at once: the code that closes a screen may be about to open the next one.
void UIManager::QueueScreen(PopupId id)
{
    if (std::ranges::find(m_queuedScreens, id) == m_queuedScreens.end())
        m_queuedScreens.push_back(id);
}

// Nor in the first frame without an open screen: a flow that has waited for the server may show its reward in it.
void UIManager::OpenNextQueued()
{
    const bool bFree = !m_blockNetwork && GetPopupCount() == 0 && !BattleModeManager::Get().IsInDungeon();
    const bool bWasFree = std::exchange(m_bWasFree, bFree);
    if (m_queuedScreens.empty() || !bFree || !bWasFree)
        return;
    const PopupId next = m_queuedScreens.front();
    m_queuedScreens.erase(m_queuedScreens.begin());
    OpenScreen(next);
}

UIPopupBase* UIManager::LoadScreen(PopupId id)
{
    return FindScreenClass(EnumName(id)) ? Load(EnumName(id)) : nullptr;
}

void UIManager::OpenBehind(const std::function<void()>& open)
{
    const std::vector<UIPopupBase*> screens = GetOpenScreens();
    open();
    for (UIPopupBase* screen : screens)
        if (screen->IsOpen())
            screen->GetObject().MoveToFront();
}

void UIManager::CloseScreens()
{
    for (UIPopupBase* screen : GetOpenScreens())
        if (!screen->IsOpenedInBattle())
            ObjectManager::Instance().UnLoadObject(&screen->GetObject());
}

void UIManager::RefreshScreen(PopupId id)
{
    if (UIPopupBase* screen = GetOpenPopup(id))
        screen->Refresh();
}

// Much of what screens show changes while they are open: the party earns goods and reaches stages, tickets refill, a
// day ends. So they are refreshed every second, and at once after a tap, an answer of the server, or when one closes.
// Not while the player touches the screen: the finger may hold a button or drag a list. Nor in the first frame without
// the network overlay: a flow that has waited under it compares the new values with those that are shown, and animates
// what has changed.
void UIManager::RefreshScreens()
{
    const std::vector<UIPopupBase*> screens = GetOpenScreens();
    const PointerInput& pointer = PointerInput::Get();
    const bool bWasBlocked = std::exchange(m_bWasBlocked, IsBlocked());
    const bool bBusy = bWasBlocked || IsBlocked() || pointer.GetTouch();
    const bool bClosed = screens.size() < std::exchange(m_openCount, screens.size());
    const bool bNow = bBusy || bClosed || pointer.WasPressed();
    m_secondsToRefresh = bNow ? 0 : m_secondsToRefresh - Clock::Get().GetUnscaledDelta();
    if (bBusy || m_secondsToRefresh > 0 || !Player().IsLoaded())
        return;
    m_secondsToRefresh = RefreshInterval;
    for (UIPopupBase* screen : screens)
        if (screen->IsOpen()) // else another one has closed it
            screen->Refresh();
}

void UIManager::OnUpdate()
{
    if (!m_root)
        return;
    FitCanvas();
    if (KeyInput::Get().WasBackPressed())
        PressBack();
    OpenNextReward();
    OpenNextQueued();
    RefreshScreens();
}

void UIManager::PressBack()
{
    if (m_blockNetwork || GetOpenPopup(PopupId::UIPopupSleep))
        return;
    for (const auto& object : m_popupLayer->GetChildren() | std::views::reverse) // the topmost screen first
        if (auto* screen = object->GetComponent<UIPopupBase>(); screen && screen->IsOpen() && screen->KeyDownEsc())
            return;
    MainScreen* screen = m_eGameScene == GameScene::LOBBY ? m_lobby.Get() : m_title.Get();
    if (screen && screen->CheckEscKey())
        OpenScreen(PopupId::UIPopupGameEnd);
}

// --- messages ---

void UIManager::ShowPopupOK(const std::string& text, std::function<void()> callback)
{
    Open<UIPopupConfirm>(ConfirmKind::OK, text, std::move(callback));
}

void UIManager::ShowPopupCancel(const std::string& text, std::function<void()> callback)
{
    Open<UIPopupConfirm>(ConfirmKind::OK, text, std::move(callback), TextId::ButtonCancel);
}

void UIManager::ShowPopupYesNo(const std::string& text, std::function<void()> callback)
{
    Open<UIPopupConfirm>(ConfirmKind::YESNO, text, std::move(callback));
}

void UIManager::ShowPopupVersionUpdate(const std::string& text, std::function<void()> callback)
{
    Open<UIPopupConfirm>(ConfirmKind::VERSION_UPDATE, text, std::move(callback));
}

void UIManager::ShowPopupBuyComplete(RewardList rewards)
{
    m_rewards.push_back(std::move(rewards));
    OpenNextReward();
}

bool UIManager::IsMessageOpen() const
{
    return GetOpenPopup(PopupId::UIPopupConfirm) || GetOpenPopup(PopupId::UIPopupBuyComplete);
}

void UIManager::OpenNextReward()
{
    if (m_rewards.empty() || IsMessageOpen())
        return;
    const RewardList rewards = std::move(m_rewards.front());
    m_rewards.pop_front();
    Open<UIPopupBuyComplete>(rewards);
}

// Reuses or loads the overlay, and moves it above all others.
template <class T>
T& UIManager::GetOverlay(WeakRef<T>& overlay)
{
    if (!overlay)
        overlay = ObjectManager::Instance().LoadUI<T>(GameConstants::ResPathUICommon);
    SetPopupParent(overlay->GetObject());
    return *overlay;
}

void UIManager::ShowMessageSystem(const std::string& text, double seconds)
{
    GetOverlay(m_messageSystem).ShowMessage(text, seconds);
}

void UIManager::ShowMessageGM(const std::string& text, double seconds)
{
    GetOverlay(m_messageGM).ShowMessage(text, seconds);
}

bool UIManager::GetMessageSystemActive() const
{
    return m_messageSystem && m_messageSystem->IsActive();
}

void UIManager::ShowScreenFadeDark(float seconds)
{
    m_fade = ObjectManager::Instance().LoadUI<UIScreenFade>(GameConstants::ResPathUICommon);
    if (m_fade)
        m_fade->ShowScreenFadeDark(seconds);
}

bool UIManager::IsFadingIn() const
{
    return m_fade && m_fade->IsActive();
}

void UIManager::ShowGuideFinger(SceneObject& target)
{
    if (m_guideFinger)
        ObjectManager::Instance().UnLoadObject(&std::exchange(m_guideFinger, {})->GetObject());
    GetOverlay(m_guideFinger).Reset(target);
}

// --- waiting for the network ---

void UIManager::ShowBlockNetwork(bool show, NetworkOpKind kind, bool clearAll, double timeout, bool spinner)
{
    if (!m_blockNetwork) {
        if (!show)
            return;
        m_blockNetwork = ObjectManager::Instance().LoadUI<UIBlockNetwork>(GameConstants::ResPathUICommon);
        m_blockNetwork->Reset(timeout, spinner);
    }
    if (show) {
        ++m_blockCount;
        m_blockNetwork->AddType(kind);
    } else {
        m_blockCount = std::max(0, m_blockCount - 1);
        if (clearAll)
            m_blockNetwork->RemoveTypeAll();
        else
            m_blockNetwork->RemoveType(kind);
    }
    if (clearAll)
        m_blockCount = 0;
    if (m_blockCount > 0)
        return m_blockNetwork->GetObject().MoveToFront();
    ObjectManager::Instance().UnLoadObject(&std::exchange(m_blockNetwork, {})->GetObject());
}

bool UIManager::CheckBlockType(NetworkOpKind kind) const
{
    return m_blockNetwork && m_blockNetwork->CheckBlockType(kind);
}

void UIManager::ShowConnectNetwork(bool show)
{
    if (show)
        GetOverlay(m_connectNetwork).Reset();
    else if (m_connectNetwork)
        ObjectManager::Instance().UnLoadObject(&std::exchange(m_connectNetwork, {})->GetObject());
}

void UIManager::ReportTimeout(const std::string& detail)
{
    if (m_timeoutHandler)
        m_timeoutHandler(detail);
}

} // namespace lantern
