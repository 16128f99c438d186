#include "features/lobby/screens/UILobbyBattle.h"

#include "battle/AutoBoss.h"
#include "battle/BattleModeManager.h"
#include "battle/EnemyStats.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "features/arena/screens/UILobbyArenaPlayer.h"
#include "features/arena/screens/UIPopupArenaRound.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/UserStateFlags.h"
#include "tables/TableManager.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/battle/UIHpBar.h"
#include "ui/pieces/Gains.h"
#include "ui/SoundService.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace lantern {

namespace {

constexpr int MostBosses = 9; // more opponents are counted by the head
constexpr Colour White{1, 1, 1, 1};
constexpr Colour Red{1, 0.416f, 0.353f, 1};
constexpr int LastSeconds = 5;
constexpr float BannerAway = 1000; // where it comes from, and on the other side where it goes
constexpr double BannerSeconds = 0.4;
constexpr int Coins = 12;
constexpr double LastBlowInterval = 30; // fights that follow each other closely don't slow down
constexpr double LastBlowSeconds = 0.45;
constexpr double LastBlowSpeed = 0.25;
constexpr double HelpSeconds = 1.3;
constexpr double NextBossSeconds = 5; // a fight that begins so soon after the last one belongs to a row
constexpr double FanfareSeconds = 12; // nobody wants to hear one after the other

// For a moment everything goes slower. The fight itself takes the same steps.
Task<> SlowDownAsync(TaskScope /*scope*/)
{
    struct Slowness
    {
        Slowness() { Clock::Get().SetTimeScale(LastBlowSpeed); }
        ~Slowness() { Clock::Get().SetTimeScale(1); } // also when the task ends early
    } slowness;
    co_await DelayReal(LastBlowSeconds);
}

BattleModeManager& Battle()
{
    return BattleModeManager::Get();
}

// What the title says in place of the stage; nothing for battles without a title.
std::string WriteTitle(BattleType type)
{
    const int index = Battle().GetHost().GetStage(type).index;
    switch (type) {
    case BattleType::LOBBY:
    case BattleType::LOBBY_STAGE_BOSS:
        return fmt::format("STAGE {}", Player().Profile().GetStage());
    case BattleType::ADVENTURE:
        return fmt::format("EP.{:02} Chapter.{:02}", index / 10 + 1, index % 10 + 1);
    case BattleType::TOWER:
    case BattleType::TOWER_CHAR:
        return fmt::format("{} {}", index + 1, GetText(TextId::FloorSuffix));
    case BattleType::GUILD_BOSS:
    case BattleType::DAILY_DUNGEON:
    case BattleType::EVENT_DUNGEON:
    case BattleType::BOSS_RAID:
        return GameUtil::Format(GetText(TextId::StageNumber), index + 1);
    default:
        return {};
    }
}

// Opponents that must fall.
int CountOpponents(BattleType type)
{
    if (type == BattleType::LOBBY_STAGE_BOSS)
        return GetStageBossInfo(Player().Profile().GetStage()).count;
    return std::max(1, GetBattleTypeInfo(type).goal.count);
}

// The boss, or the first of several.
const BattleUnit& GetBoss()
{
    return Battle().GetTeam(TeamSide::ENEMY).GetUnit(0);
}

Vec2 FindBossPlace()
{
    constexpr float Height = 1; // above its feet
    return BattleDisplay::HasInstance() ? BattleDisplay::Instance().FindPlace(GetBoss(), Height) : Vec2();
}

// HP of all bosses together; those who are still to come have all of theirs.
double GetBossShare(BattleType type, int count)
{
    double share = count;
    for (const BattleUnit& unit : Battle().GetTeam(TeamSide::ENEMY))
        if (unit.GetIndex() < count && unit.GetCharId() > 0 && unit.GetBattleType() == type)
            share -= 1 - unit.GetHpRatio();
    return share / count;
}

} // namespace

// A coloured band brings the words along. They stay behind until they have been read.
struct UILobbyBattle::Banner
{
    std::string_view name; // of the band and its sound
    TextId text;
    std::optional<TextId> advice = {};
    double seconds = 0.4; // that the words stay
};

void UILobbyBattle::OnCreate()
{
    m_panels = {&Find("Lobby"), &Find("LobbyBoss"), &Find("Dungeon"), &Find("Arena")};
    m_players = {&Find("Arena/Player").AddComponent<UILobbyArenaPlayer>(),
                 &Find("Arena/Enemy").AddComponent<UILobbyArenaPlayer>()};
    m_bossBar = &Find("LobbyBoss/UIHpBar").AddComponent<UIHpBar>();
    m_dungeonBar = &Find("Dungeon/UIHpBar").AddComponent<UIHpBar>();
    m_bossBar->SetBoss();
    m_dungeonBar->SetBoss();
    m_round = &Find("LobbyBoss/UIPopupArenaRound").AddComponent<UIPopupArenaRound>();

    Bind("Lobby/StageBoss", &UILobbyBattle::TryStartStageBoss);
    Bind("Common/StageAuto", &UILobbyBattle::OnClickAutoBoss);
    Bind("Common/StageRetry", &UILobbyBattle::OnClickRetryBoss);
    Bind("Common/GiveUp", &UILobbyBattle::GiveUp);
}

// --- which battle ---

void UILobbyBattle::ShowBattle(BattleType type)
{
    const BattleTypeInfo& info = GetBattleTypeInfo(type);
    const bool bRoad = !Battle().IsInDungeon();
    for (size_t panel = 0; panel < m_panels.size(); ++panel)
        m_panels[panel]->SetActive(panel == static_cast<size_t>(info.panel));
    SetShown("Common/StageAuto", bRoad);
    SetShown("Common/StageRetry", bRoad);
    SetShown("Common/GiveUp", type != BattleType::LOBBY && !info.IsDuel());
    m_shownScore = -1;
    m_shownSeconds = -1;
    HideBanners();
    RefreshStage();

    m_round->GetObject().SetActive(type == BattleType::BOSS_RAID);
    m_round->Reset(true);
    if (info.IsDuel())
        for (const TeamSide side : EnumMembers<TeamSide>())
            m_players[ToInt(side)]->Reset(side);
}

void UILobbyBattle::RefreshStage()
{
    const std::string title = WriteTitle(Battle().GetBattleType());
    SetShown("Common/Stage", !title.empty());
    SetText("Common/Stage/Text", title);
}

// --- the stage's boss ---

// Of a row of automatic fights only the first one is announced and celebrated, and the last one: the row ends there.
void UILobbyBattle::ShowBoss()
{
    ShowBattle(BattleType::LOBBY_STAGE_BOSS);
    m_bAuto = Player().StateFlags().IsAutoBoss();
    m_bInRow = m_bAuto && Clock::Get().GetTime() - m_bossTime < NextBossSeconds;
    m_bossStage = WriteTitle(BattleType::LOBBY_STAGE_BOSS);
    if (!m_bInRow)
        ShowBanner({"BossEnter", TextId::ButtonBoss});
}

void UILobbyBattle::ShowBossEnd(bool bClear)
{
    ShowBattle(BattleType::LOBBY);
    m_bossTime = Clock::Get().GetTime();
    if (!bClear)
        return ShowDefeat();
    Tween::ShakePosition(Find("Common/Stage"), 0.2f, 100, 60);
    if (m_bInRow)
        return;
    ShowBanner({"BossClear", TextId::Victory});
    FlyToCounter(GoodsType::GOLD, FindBossPlace(), Coins);
}

void UILobbyBattle::ShowDefeat()
{
    if (Player().StateFlags().IsAutoBoss())
        return ShowBanner({"BossFail", TextId::Defeat}); // it is tried again at once
    ShowBanner({"BossFail", TextId::Defeat, TextId::TrialLost, 1.6});
    if (m_bAuto)
        ShowAutoIsOffAsync().Forget();
}

// It has just switched itself off. What helps is shown first.
Task<> UILobbyBattle::ShowAutoIsOffAsync()
{
    co_await Delay(HelpSeconds);
    if (!Player().StateFlags().IsAutoBoss())
        Beckon(Find("Common/StageAuto"));
}

// Flies in, stands for a moment, and flies on.
void UILobbyBattle::ShowBanner(const Banner& banner)
{
    const double now = Clock::Get().GetTime();
    if (now - std::exchange(m_fanfareTime, now) > FanfareSeconds)
        SoundService::Instance().PlayEffectSoundByName(banner.name);
    HideBanners();
    SceneObject& band = Find(fmt::format("BossEffect/{}", banner.name));
    SceneObject& words = Find("BossEffect/Words");
    SceneObject& text = Find("BossEffect/Words/Text");
    SetText("BossEffect/Words/Stage", m_bossStage);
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

void UILobbyBattle::HideBanners()
{
    m_flight.Stop();
    for (const auto& banner : Find("BossEffect").GetChildren())
        banner->SetActive(false);
}

void UILobbyBattle::RefreshAutoBoss()
{
    const UserStateFlags& flags = Player().StateFlags();
    const auto show = [this](const std::string& button, bool bOn) {
        for (const char* part : {"On", "IconOn"})
            SetShown(fmt::format("{}/{}", button, part), bOn);
        for (const char* part : {"Off", "IconOff"})
            SetShown(fmt::format("{}/{}", button, part), !bOn);
    };
    show("Common/StageAuto", flags.IsAutoBoss());
    show("Common/StageRetry", flags.GetBossRetryCount() > 0);
    SetText("Common/StageRetry/On", fmt::format("RETRY\n{}", flags.GetBossRetryCount()));
}

bool UILobbyBattle::HasAutoStopped() const
{
    return m_bAuto && !Player().StateFlags().IsAutoBoss();
}

void UILobbyBattle::OnClickAutoBoss()
{
    AutoBoss(Player()).Toggle();
    m_bAuto = Player().StateFlags().IsAutoBoss();
}

void UILobbyBattle::OnClickRetryBoss()
{
    AutoBoss(Player()).ToggleRetry();
}

void UILobbyBattle::TryStartStageBoss()
{
    Battle().StartStageBoss();
}

void UILobbyBattle::GiveUp()
{
    m_bAuto = false;
    if (!Battle().IsInDungeon())
        Battle().EndStageBoss(true);
    else if (!Battle().IsBattleHeld())
        Battle().EndBattle(true);
}

// --- how it stands ---

void UILobbyBattle::OnUpdate()
{
    switch (GetBattleTypeInfo(Battle().GetBattleType()).panel) {
    case BattlePanel::Lobby:
        return ShowKills();
    case BattlePanel::Boss:
        return ShowBossGauge();
    case BattlePanel::Dungeon:
        return ShowScore();
    case BattlePanel::Duel:
        return ShowSeconds();
    }
}

void UILobbyBattle::ShowKills()
{
    SetText("Lobby/StageGauge/Text", fmt::format("KILL: {:.0f}", Battle().GetBattleScore()));
}

// Once the time is over the last state stays.
void UILobbyBattle::ShowBossGauge()
{
    const BattleType type = Battle().GetBattleType();
    const float remaining = std::max(0.0f, Battle().GetRemainTime());
    Find<Image>("LobbyBoss/TimeGauge/Image").SetFill(remaining / GetBattleTypeInfo(type).seconds);
    ShowBuffs(*m_bossBar);
    if (remaining <= 0)
        return;
    const int count = CountOpponents(type);
    const double left = std::max(0.0, count - Battle().GetBattleScore());
    const double share = count > MostBosses ? left / count : GetBossShare(type, count);
    WatchBoss(left <= 0);
    Find<Image>("LobbyBoss/BossGauge/Image").SetFill(static_cast<float>(share));
    SetText("LobbyBoss/BossGauge/Text", type == BattleType::DAILY_DUNGEON
                                            ? fmt::format("{:.0f} / {}", left, count)
                                            : fmt::format("{:.0f}%", std::ceil(share * 100)));
}

// A boss lands heavily, and the last blow is seen slowly.
void UILobbyBattle::WatchBoss(bool bWon)
{
    const bool bStood = std::exchange(m_bBossStands, GetBoss().IsFighting());
    if (m_bBossStands && !bStood && !m_bInRow && GetBoss().GetKind() != UnitKind::CHAR) {
        BattleDisplay::Instance().OnEffect(GetBoss(), "BossLands", nullptr);
        Tween::ShakePosition(Find("LobbyBoss/BossGauge"), 0.3f, 24, 60);
    }
    const bool bWasWon = std::exchange(m_bWon, bWon);
    const double now = Clock::Get().GetTime();
    if (!bWon || bWasWon || m_bInRow || now - m_lastBlowTime < LastBlowInterval)
        return;
    m_lastBlowTime = now;
    SlowDownAsync(GetTaskScope()).Forget();
}

// The effects on a boss that has no bar of its own.
void UILobbyBattle::ShowBuffs(UIHpBar& bar)
{
    const BattleUnit& boss = GetBoss();
    const bool bAlone = boss.IsFighting() && boss.GetKind() != UnitKind::CHAR;
    bar.GetObject().SetActive(bAlone);
    if (bAlone)
        bar.Show(boss);
}

// A new score makes its number jump.
void UILobbyBattle::ShowScore()
{
    const BattleType type = Battle().GetBattleType();
    Find<Image>("Dungeon/TimeGauge/Image")
        .SetFill(std::max(0.0f, Battle().GetRemainTime()) / GetBattleTypeInfo(type).seconds);
    ShowBuffs(*m_dungeonBar);
    const double score = Battle().GetBattleScore();
    if (std::exchange(m_shownScore, score) == score)
        return;
    const bool bDamage = type == BattleType::WORLDBOSS || type == BattleType::TRAINING;
    SetText("Dungeon/Value/Text", bDamage ? GameUtil::FormatBigNumber(score) : fmt::format("KILL: {:.0f}", score));
    SceneObject& value = Find("Dungeon/Value");
    value.SetScale(2);
    Tween::Scale(value, 1, 0.1f, Ease::Linear);
}

void UILobbyBattle::ShowSeconds()
{
    const int seconds = static_cast<int>(std::ceil(std::max(0.0f, Battle().GetRemainTime())));
    if (std::exchange(m_shownSeconds, seconds) == seconds)
        return;
    Text& text = Find<Text>("Arena/TextTime");
    text.SetText(std::to_string(seconds));
    text.SetColour(seconds > LastSeconds ? White : Red);
}

} // namespace lantern
