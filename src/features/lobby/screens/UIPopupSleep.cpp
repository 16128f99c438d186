/*
 * Puts the game into a low-power state while the popup is open and brings it back afterwards.
 * Reset silences the music, hides the scene objects and notes the starting values. OnUpdate then
 * follows the drag and counts the time, and Refresh shows what was gained as the difference from
 * those values. OnHide undoes the changes, and m_bAsleep ties the two ends together, so that each
 * Reset is undone at most once.
 */
#include "features/lobby/screens/UIPopupSleep.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "engine/app/Application.h"
#include "engine/device/Clock.h"
#include "engine/device/Device.h"
#include "engine/ui/PointerInput.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/UserStateFlags.h"
#include "ui/MainScreen.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <fmt/chrono.h>
#include <utility>

namespace lantern {

LANTERN_SCREEN(UIPopupSleep);

namespace {

constexpr float WakeDistance = 333;     // of the drag, in units of the canvas
constexpr int SleepRenderInterval = 10; // frames
constexpr float DragScale = 0.0012f;    // by which the lantern grows for each unit of the drag

// The objects that are hidden meanwhile.
std::vector<WeakRef<SceneObject>> FindGameObjects()
{
    // Weak references are kept because the objects may be destroyed before OnHide wants to show
    // them again.
    const UIManager& ui = UIManager::Instance();
    std::vector<WeakRef<SceneObject>> shown{ui.GetBattle3D(), ui.GetTfUIEffect()};
    // The lobby is added only if it exists at this moment.
    if (ui.GetLobby())
        shown.emplace_back(ui.GetLobby()->GetObject());
    return shown;
}

// The lobby has received no updates meanwhile.
void RefreshLobby()
{
    for (const LobbyPart part : EnumMembers<LobbyPart>())
        Player().Host().RefreshLobby(part);
    Player().Host().RefreshDots();
}

// "3h 05m": the two largest units.
std::string FormatDuration(int seconds)
{
    const std::string& hour = GetText(TextId::HoursSuffix);
    const std::string& minute = GetText(TextId::MinutesSuffix);
    const std::string& second = GetText(TextId::SecondsSuffix);
    // 11100 seconds give 3 hours and 185 % 60 = 5 minutes; the seconds are dropped. Hours don't
    // roll over into days, so 90000 seconds show 25 hours.
    if (seconds >= 3600)
        return fmt::format("{}{} {:02}{}", seconds / 3600, hour, seconds / 60 % 60, minute);
    // 125 seconds give 2 minutes and 05 seconds. The second number is padded to two digits, the
    // first isn't.
    if (seconds >= 60)
        return fmt::format("{}{} {:02}{}", seconds / 60, minute, seconds % 60, second);
    return fmt::format("{}{}", seconds, second);
}

} // namespace

void UIPopupSleep::OnCreate()
{
    auto& button = Find<Button>("UIPopupSleepButton");
    // The handlers only note where and whether the button is held; UpdateDrag measures the
    // distance from there on each update.
    button.SetOnPress([this](int) {
        m_pressPosition = PointerInput::Get().GetTouch().value_or(Vec2());
        m_bPressed = true;
    });
    button.SetOnRelease([this] { m_bPressed = false; });
    // A cancelled press has to end the drag as well, or m_bPressed would stay set and keep the
    // render interval at 1.
    button.SetOnCancel([this] { m_bPressed = false; });
}

void UIPopupSleep::Reset()
{
    SoundService::Instance().PlaySound(SoundId::UI_POPUP_ENABLE);
    // Tells OnHide that there is something to restore.
    m_bAsleep = true;
    GameOptions::Instance().SetSleep(true);
    SoundService::Instance().StopBgm();
    // The list is kept so that OnHide shows exactly the objects that were hidden here.
    m_hidden = FindGameObjects();
    for (const WeakRef<SceneObject>& object : m_hidden)
        object->SetActive(false);
    // Kills are counted from zero by the battle manager, while gold can't be reset and is compared
    // with its amount at the start.
    BattleModeManager::Get().SetSleepKillCount(0);
    m_goldAtStart = Player().Profile().GetGoods(GoodsType::GOLD);
    m_elapsed = 0;
    m_bPressed = false;
    // Comes last, because it reads the kill count, the gold at the start and the elapsed time,
    // which would otherwise still be those of the previous sleep.
    Refresh();
}

void UIPopupSleep::OnRelease()
{
    OnClickEsc();
}

void UIPopupSleep::OnHide()
{
    // Tests and clears the flag in one step, so a second call, or one without a Reset before it,
    // changes nothing and doesn't restart the music.
    if (!std::exchange(m_bAsleep, false))
        return;
    GameOptions::Instance().SetSleep(false);
    // UpdateDrag leaves the interval at SleepRenderInterval unless the button is held, so full
    // rate has to be set again here.
    Application::Get().SetRenderInterval(1);
    for (const WeakRef<SceneObject>& object : std::exchange(m_hidden, {}))
        if (object) // the game may be closing
            object->SetActive(true);
    // The lobby is refreshed from the player's data, which may not be loaded at this point.
    if (Player().IsLoaded())
        RefreshLobby();
    // The battle is looked up now rather than remembered in Reset, so the music fits the mode that
    // is running when the screen closes.
    if (const BattleType battle = BattleModeManager::Get().GetBattleType(); battle != BattleType::NONE)
        SoundService::Instance().PlaySound(GetBattleTypeInfo(battle).music);
}

void UIPopupSleep::OnUpdate()
{
    UpdateDrag();
    // Adds up the time between updates, in seconds, as FormatDuration expects.
    m_elapsed += Clock::Get().GetDelta();
}

// The lantern grows with the drag, until the screen closes.
void UIPopupSleep::UpdateDrag()
{
    const auto touch = PointerInput::Get().GetTouch();
    // Without a press or a touch the drag is zero, which brings the lantern back to scale 1.
    const Vec2 drag = m_bPressed && touch ? *touch - m_pressPosition : Vec2();
    // While the button is held, each frame is rendered, so that the lantern follows the finger
    // smoothly.
    Application::Get().SetRenderInterval(m_bPressed ? 1 : SleepRenderInterval);
    // At the wake distance of 333 the scale is 1 + 333 * 0.0012, about 1.4.
    Find("UIPopupSleepButton/Root").SetScale(1 + drag.Length() * DragScale);
    if (drag.Length() > WakeDistance)
        OnRelease();
}

void UIPopupSleep::Refresh()
{
    const PlayerProfile& profile = Player().Profile();
    const std::tm now = fmt::localtime(std::chrono::system_clock::to_time_t(Clock::Get().GetUtcNow()));
    SetText("Root/TextTime", fmt::format("{}:{:02}", GameUtil::GetClockHour(now.tm_hour), now.tm_min));
    SetText("Root/TextDate", fmt::format("{:%Y-%m-%d}", now));
    SetText("Root/TextProgress",
            fmt::format("{} {}", FormatDuration(static_cast<int>(m_elapsed)), GetText(TextId::AsleepSuffix)));
    SetText("Root/TextStage", fmt::format("STAGE {}", profile.GetStage()));
    SetText("Root/TextKill", GameUtil::Format(GetText(TextId::SleepKills),
                                              GameUtil::FormatThousands(BattleModeManager::Get().GetSleepKillCount())));
    // This is the net change, so gold spent meanwhile lowers it.
    SetText("Root/TextGold", GameUtil::FormatBigNumber(profile.GetGoods(GoodsType::GOLD) - m_goldAtStart));
    const float battery = GetBatteryLevel();
    // A negative level means that there is none to show. Otherwise it is a fraction: 0.85 becomes
    // "85%".
    SetShown("Root/Battery", battery >= 0);
    SetText("Root/Battery/Text", fmt::format("{:.0f}%", battery * 100));
    RefreshAutoBoss();
}

void UIPopupSleep::RefreshAutoBoss()
{
    const UserStateFlags& flags = Player().StateFlags();
    SetShown("Root/StageAuto", flags.IsAutoBoss());
    SetShown("Root/StageRetry", flags.GetBossRetryCount() > 0);
    SetText("Root/StageRetry/Off", fmt::format("{}\n{}", GetText(TextId::BossRetrySwitch), flags.GetBossRetryCount()));
}

} // namespace lantern
