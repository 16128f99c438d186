#include "features/lobby/screens/UILobbyBattle.h"

#include "battle/AutoBoss.h"
#include "battle/BattleModeManager.h"
#include "battle/EnemyStats.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/motion/Tween.h"
#include "features/arena/screens/UILobbyArenaPlayer.h"
#include "features/arena/screens/UIPopupArenaRound.h"
#include "features/events/GuideProgress.h"
#include "features/lobby/screens/BossPresentation.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/UserStateFlags.h"
#include "tables/GameText.h"
#include "ui/battle/UIHpBar.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

constexpr int MaxBosses = 9; // with more opponents, the gauge counts them instead of their HP
constexpr Colour White{1, 1, 1, 1};
constexpr Colour Red{1, 0.416f, 0.353f, 1};
constexpr int LastSeconds = 5;

BattleModeManager& Battle()
{
    return BattleModeManager::Get();
}

// The title of a battle, such as its stage. Some have none.
std::string GetTitle(BattleType type)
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
        return GameUtil::Format(GetText(TextId::FloorNumber), index + 1);
    case BattleType::GUILD_BOSS:
    case BattleType::DAILY_DUNGEON:
    case BattleType::EVENT_DUNGEON:
    case BattleType::BOSS_RAID:
        return GameUtil::Format(GetText(TextId::StageNumber), index + 1);
    default:
        return {};
    }
}

// Opponents to defeat.
int CountOpponents(BattleType type)
{
    if (type == BattleType::LOBBY_STAGE_BOSS)
        return GetStageBossInfo(Player().Profile().GetStage()).count;
    return std::max(1, GetBattleTypeInfo(type).goal.count);
}

// HP ratio of all bosses together, including those that are still to come.
double GetBossHpRatio(BattleType type, int count)
{
    double share = count;
    for (const BattleUnit& unit : Battle().GetTeam(TeamSide::ENEMY))
        if (unit.GetIndex() < count && unit.GetCharId() > 0 && unit.GetBattleType() == type)
            share -= 1 - unit.GetHpRatio();
    return share / count;
}

} // namespace

void UILobbyBattle::OnCreate()
{
    m_panels = {&Find("Lobby"), &Find("LobbyBoss"), &Find("Dungeon"), &Find("Arena")};
    m_players = {&Find("Arena/Player").AddComponent<UILobbyArenaPlayer>(),
                 &Find("Arena/Enemy").AddComponent<UILobbyArenaPlayer>()};
    m_bossBar = &Find("LobbyBoss/UIHpBar").AddComponent<UIHpBar>();
    m_dungeonBar = &Find("Dungeon/UIHpBar").AddComponent<UIHpBar>();
    m_bossBar->SetBoss();
    m_dungeonBar->SetBoss();
    m_boss = &GetObject().AddComponent<BossPresentation>();
    m_round = &Find("LobbyBoss/UIPopupArenaRound").AddComponent<UIPopupArenaRound>();

    Bind("Lobby/StageBoss", &UILobbyBattle::TryStartStageBoss);
    Bind("Common/StageAuto", &UILobbyBattle::OnClickAutoBoss);
    Bind("Common/StageRetry", &UILobbyBattle::OnClickRetryBoss);
    Bind("Common/GiveUp", &UILobbyBattle::GiveUp);
}

// --- the kind of battle ---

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
    m_boss->Hide();
    RefreshStage();

    m_round->GetObject().SetActive(type == BattleType::BOSS_RAID);
    m_round->Reset(true);
    if (info.IsDuel())
        for (const TeamSide side : EnumMembers<TeamSide>())
            m_players[ToInt(side)]->Reset(side);
}

void UILobbyBattle::RefreshStage()
{
    const std::string title = GetTitle(Battle().GetBattleType());
    SetShown("Common/Stage", !title.empty());
    SetText("Common/Stage/Text", title);
}

// --- the stage boss ---

void UILobbyBattle::ShowBoss()
{
    ShowBattle(BattleType::LOBBY_STAGE_BOSS);
    m_boss->ShowArrival(GetTitle(BattleType::LOBBY_STAGE_BOSS));
}

void UILobbyBattle::ShowBossEnd(bool bClear)
{
    ShowBattle(BattleType::LOBBY);
    m_boss->ShowEnd(bClear);
}

void UILobbyBattle::RefreshAutoBoss()
{
    const UserStateFlags& flags = Player().StateFlags();
    const auto show = [this](const std::string& button, bool bOn) {
        for (const char* child : {"On", "IconOn"})
            SetShown(fmt::format("{}/{}", button, child), bOn);
        for (const char* child : {"Off", "IconOff"})
            SetShown(fmt::format("{}/{}", button, child), !bOn);
    };
    show("Common/StageAuto", flags.IsAutoBoss());
    show("Common/StageRetry", flags.GetBossRetryCount() > 0);
    SetText("Common/StageRetry/On", fmt::format("{}\n{}", GetText(TextId::BossRetrySwitch), flags.GetBossRetryCount()));
}

bool UILobbyBattle::HasAutoStopped() const
{
    return m_boss->HasAutoStopped();
}

void UILobbyBattle::SuppressAutoStoppedHint()
{
    m_boss->SetAuto(false);
}

void UILobbyBattle::OnClickAutoBoss()
{
    AutoBoss(Player()).Toggle();
    m_boss->SetAuto(Player().StateFlags().IsAutoBoss());
}

void UILobbyBattle::OnClickRetryBoss()
{
    AutoBoss(Player()).ToggleRetry();
}

void UILobbyBattle::TryStartStageBoss()
{
    if (Player().Guide().IsAtFirstStep())
        return ShowMessage(TextId::FollowGuideFirst);
    Battle().StartStageBoss();
}

void UILobbyBattle::GiveUp()
{
    SuppressAutoStoppedHint();
    if (!Battle().IsInDungeon())
        Battle().EndStageBoss(true);
    else if (!Battle().IsBattleHeld())
        Battle().EndBattle(true);
}

// --- the state of the battle ---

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

// Keeps the last state when the time is over.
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
    const double share = count > MaxBosses ? left / count : GetBossHpRatio(type, count);
    m_boss->ShowHits(left <= 0);
    Find<Image>("LobbyBoss/BossGauge/Image").SetFill(static_cast<float>(share));
    const double percent = share * 100; // rounded up, so that a living boss has at least 1%
    SetText("LobbyBoss/BossGauge/Text",
            type == BattleType::DAILY_DUNGEON
                ? fmt::format("{:.0f} / {}", left, count)
                : fmt::format("{:.0f}%", type == BattleType::FIGURE_DUNGEON ? percent : std::ceil(percent)));
}

// The effects on a single boss that has no bar of its own.
void UILobbyBattle::ShowBuffs(UIHpBar& bar)
{
    const BattleUnit& boss = BossPresentation::GetBoss();
    const bool bSingle = boss.GetKind() != UnitKind::CHAR && boss.GetKind() != UnitKind::BOSS_RAID;
    const bool bVisible = boss.IsFighting() && bSingle && !UIHpBar::IsAbove(boss);
    bar.GetObject().SetActive(bVisible);
    UIHpBar::ShownBuffs shown;
    if (bVisible)
        bar.Show(boss, shown);
}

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
