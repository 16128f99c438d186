#include "features/lobby/screens/BossPresentation.h"

#include "battle/BattleModeManager.h"
#include "core/GoodsTypes.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "player/PlayerData.h"
#include "player/UserStateFlags.h"
#include "tables/GameText.h"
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

constexpr float BannerStartX = 1000; // off-screen; it leaves on the other side
constexpr double BannerSeconds = 0.4;
constexpr int Coins = 12;
constexpr double SlowMotionInterval = 30; // at least
constexpr double SlowMotionSeconds = 0.45;
constexpr double SlowMotionScale = 0.25;
constexpr double HintDelay = 1.3;
constexpr double SeriesInterval = 5; // a fight that begins sooner after the last one belongs to a series
constexpr double SoundInterval = 12; // at least

Vec2 GetBossPosition()
{
    constexpr float Height = 1; // above its feet
    return BattleDisplay::HasInstance()
               ? BattleDisplay::Instance().GetCanvasPosition(BossPresentation::GetBoss(), Height)
               : Vec2();
}

// Slow motion when the boss is defeated. The simulation keeps its steps.
Task<> PlaySlowMotionAsync()
{
    struct SlowMotion
    {
        SlowMotion() { Clock::Get().SetTimeScale(SlowMotionScale); }
        ~SlowMotion() { Clock::Get().SetTimeScale(1); } // also when the task ends early
    } slowMotion;
    co_await DelayReal(SlowMotionSeconds);
}

} // namespace

// A coloured band that flies through, with words that stay a little longer.
struct BossPresentation::Banner
{
    std::string_view name; // of the band and its sound
    TextId text;
    std::optional<TextId> advice = {};
    double seconds = 0.4; // for which the words stay
};

const BattleUnit& BossPresentation::GetBoss()
{
    return BattleModeManager::Get().GetTeam(TeamSide::ENEMY).GetUnit(0);
}

void BossPresentation::ShowArrival(std::string stage)
{
    m_stage = std::move(stage);
    m_bAuto = Player().StateFlags().IsAutoBoss();
    m_bInSeries = m_bAuto && Clock::Get().GetTime() - m_endTime < SeriesInterval;
    HideFlyingGoods();
    if (!m_bInSeries)
        Show({"BossEnter", TextId::ButtonBoss});
}

void BossPresentation::ShowEnd(bool bClear)
{
    m_endTime = Clock::Get().GetTime();
    if (!bClear)
        return ShowDefeat();
    Tween::ShakePosition(Find("Common/Stage"), 0.2f, 100, 60);
    if (m_bInSeries)
        return;
    Show({"BossClear", TextId::Victory});
    if (UIManager::Instance().GetPopupCount() == 0) // coins would fly over the open screen
        FlyToCounter(GoodsType::GOLD, GetBossPosition(), Coins);
}

void BossPresentation::ShowDefeat()
{
    if (Player().StateFlags().IsAutoBoss())
        return Show({"BossFail", GetDefeatText()}); // auto boss tries again at once
    Show({"BossFail", GetDefeatText(), TextId::TrialLost, 1.6});
    if (HasAutoStopped())
        ShowAutoStoppedAsync().Forget();
}

bool BossPresentation::HasAutoStopped() const
{
    return m_bAuto && !Player().StateFlags().IsAutoBoss();
}

// Points at auto boss, which has switched itself off. The hint on upgrades comes first.
Task<> BossPresentation::ShowAutoStoppedAsync()
{
    co_await Delay(HintDelay);
    if (!Player().StateFlags().IsAutoBoss())
        HopForAttention(Find("Common/StageAuto"));
}

void BossPresentation::Show(const Banner& banner)
{
    const double now = Clock::Get().GetTime();
    if (now - std::exchange(m_bannerTime, now) > SoundInterval)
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
    m_banner = StartRoutine(GetTaskScope(), [&band, &words, &text, bWon, seconds = banner.seconds]() -> Task<> {
        band.SetX(BannerStartX);
        band.SetOpacity(1);
        co_await Tween::MoveX(band, 0, 0.1f, Ease::InOutElastic);
        words.SetActive(true);
        words.SetOpacity(1);
        text.SetScale(1.6f);
        Tween::Scale(text, 1, 0.12f, Ease::InSine);
        if (bWon)
            ShowGain(words);
        co_await Delay(BannerSeconds);
        Tween::Fade(band, 0, 0.1f); // it is longer than the distance
        co_await Tween::MoveX(band, -BannerStartX, 0.1f, Ease::OutSine);
        band.SetActive(false);
        co_await Delay(seconds);
        co_await Tween::Fade(words, 0, 0.2f);
        words.SetActive(false);
    });
}

void BossPresentation::Hide()
{
    m_banner.Stop();
    for (const auto& banner : Find("BossEffect").GetChildren()) {
        Tween::StopAll(*banner); // else the end of one banner would hide the words of the next
        banner->SetActive(false);
    }
}

void BossPresentation::ShowHits(bool bWon)
{
    const bool bFought = std::exchange(m_bBossFights, GetBoss().IsFighting());
    if (m_bBossFights && !bFought && !m_bInSeries && GetBoss().GetKind() != UnitKind::CHAR) {
        BattleDisplay::Instance().OnEffect(GetBoss(), "BossLands", nullptr);
        BattleDisplay::Instance().OnCameraShake(1);
        Tween::ShakePosition(Find("LobbyBoss/BossGauge"), 0.3f, 24, 60);
    }
    const bool bWasWon = std::exchange(m_bWon, bWon);
    const double now = Clock::Get().GetTime();
    if (!bWon || bWasWon || m_bInSeries || now - m_slowMotionTime < SlowMotionInterval)
        return;
    m_slowMotionTime = now;
    PlaySlowMotionAsync().CancelWith(GetTaskScope()).Forget();
}

} // namespace lantern
