#include "features/lobby/screens/BossPresentation.h"

#include "battle/BattleModeManager.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "player/PlayerData.h"
#include "player/UserStateFlags.h"
#include "tables/TableManager.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/shared/ResultScreen.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <fmt/format.h>
#include <optional>
#include <utility>

namespace lantern {

namespace {

constexpr float BannerAway = 1000; // where it comes from, and on the other side where it goes
constexpr double BannerSeconds = 0.4;
constexpr int Coins = 12;
constexpr double LastBlowInterval = 30; // fights that follow each other closely don't slow down
constexpr double LastBlowSeconds = 0.45;
constexpr double LastBlowSpeed = 0.25;
constexpr double HelpSeconds = 1.3;
constexpr double NextBossSeconds = 5; // a fight that begins sooner after the last one belongs to a series
constexpr double FanfareSeconds = 12; // least time between two

Vec2 FindBossPlace()
{
    constexpr float Height = 1; // above its feet
    return BattleDisplay::HasInstance()
               ? BattleDisplay::Instance().GetCanvasPosition(BossPresentation::GetBoss(), Height)
               : Vec2();
}

// Slow motion for a moment. The simulation takes the same steps.
Task<> SlowDownAsync(TaskScope /*scope*/)
{
    struct Slowness
    {
        Slowness() { Clock::Get().SetTimeScale(LastBlowSpeed); }
        ~Slowness() { Clock::Get().SetTimeScale(1); } // also when the task ends early
    } slowness;
    co_await DelayReal(LastBlowSeconds);
}

} // namespace

// A coloured band flies through and leaves its words until they have been read.
struct BossPresentation::Banner
{
    std::string_view name; // of the band and its sound
    TextId text;
    std::optional<TextId> advice = {};
    double seconds = 0.4; // that the words stay
};

const BattleUnit& BossPresentation::GetBoss()
{
    return BattleModeManager::Get().GetTeam(TeamSide::ENEMY).GetUnit(0);
}

void BossPresentation::ShowArrival(std::string stage)
{
    m_stage = std::move(stage);
    m_bAuto = Player().StateFlags().IsAutoBoss();
    m_bInRow = m_bAuto && Clock::Get().GetTime() - m_endTime < NextBossSeconds;
    HideFlyingGoods();
    if (!m_bInRow)
        Show({"BossEnter", TextId::ButtonBoss});
}

void BossPresentation::ShowEnd(bool bClear)
{
    m_endTime = Clock::Get().GetTime();
    if (!bClear)
        return ShowDefeat();
    Tween::ShakePosition(Find("Common/Stage"), 0.2f, 100, 60);
    if (m_bInRow)
        return;
    Show({"BossClear", TextId::Victory});
    if (UIManager::Instance().GetPopupCount() == 0) // they would fly over the open screen
        FlyToCounter(GoodsType::GOLD, FindBossPlace(), Coins);
}

void BossPresentation::ShowDefeat()
{
    if (Player().StateFlags().IsAutoBoss())
        return Show({"BossFail", GetDefeatText()}); // it is tried again at once
    Show({"BossFail", GetDefeatText(), TextId::TrialLost, 1.6});
    if (HasAutoStopped())
        ShowAutoIsOffAsync().Forget();
}

bool BossPresentation::HasAutoStopped() const
{
    return m_bAuto && !Player().StateFlags().IsAutoBoss();
}

// Points at auto boss, which has switched itself off. The hint on upgrades comes first.
Task<> BossPresentation::ShowAutoIsOffAsync()
{
    co_await Delay(HelpSeconds);
    if (!Player().StateFlags().IsAutoBoss())
        HopForAttention(Find("Common/StageAuto"));
}

// Flies in, stands for a moment, and flies on.
void BossPresentation::Show(const Banner& banner)
{
    const double now = Clock::Get().GetTime();
    if (now - std::exchange(m_fanfareTime, now) > FanfareSeconds)
        SoundService::Instance().PlayEffectSoundByName(banner.name);
    Hide();
    SceneObject& band = Find(fmt::format("BossEffect/{}", banner.name));
    SceneObject& words = Find("BossEffect/Words");
    SceneObject& text = Find("BossEffect/Words/Text");
    SetText("BossEffect/Words/Stage", m_stage);
    SetText("BossEffect/Words/Text", GetText(banner.text));
    SetText("BossEffect/Words/Advice", banner.advice ? GetText(*banner.advice) : "");
    band.SetActive(true);
    const bool bWon = banner.text == TextId::Victory;
    m_flight = StartRoutine(GetTaskScope(), [&band, &words, &text, bWon, seconds = banner.seconds]() -> Task<> {
        band.SetX(BannerAway);
        band.SetOpacity(1);
        co_await Tween::MoveX(band, 0, 0.1f, Ease::InOutElastic);
        words.SetActive(true);
        words.SetOpacity(1);
        text.SetScale(1.6f);
        Tween::Scale(text, 1, 0.12f, Ease::InSine);
        if (bWon)
            ShowGain(words);
        co_await Delay(BannerSeconds);
        Tween::Fade(band, 0, 0.1f); // it is longer than the way
        co_await Tween::MoveX(band, -BannerAway, 0.1f, Ease::OutSine);
        band.SetActive(false);
        co_await Delay(seconds);
        co_await Tween::Fade(words, 0, 0.2f);
        words.SetActive(false);
    });
}

void BossPresentation::Hide()
{
    m_flight.Stop();
    for (const auto& banner : Find("BossEffect").GetChildren()) {
        Tween::StopAll(*banner); // or the end of one flight hides the words of the next
        banner->SetActive(false);
    }
}

void BossPresentation::Watch(bool bWon)
{
    const bool bStood = std::exchange(m_bBossStands, GetBoss().IsFighting());
    if (m_bBossStands && !bStood && !m_bInRow && GetBoss().GetKind() != UnitKind::CHAR) {
        BattleDisplay::Instance().OnEffect(GetBoss(), "BossLands", nullptr);
        BattleDisplay::Instance().OnCameraShake(1);
        Tween::ShakePosition(Find("LobbyBoss/BossGauge"), 0.3f, 24, 60);
    }
    const bool bWasWon = std::exchange(m_bWon, bWon);
    const double now = Clock::Get().GetTime();
    if (!bWon || bWasWon || m_bInRow || now - m_lastBlowTime < LastBlowInterval)
        return;
    m_lastBlowTime = now;
    SlowDownAsync(GetTaskScope()).Forget();
}

} // namespace lantern
