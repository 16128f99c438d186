// The middle of the lobby: how the running fight stands, and what one can do about it. Each kind of battle has a panel
// of its own; the road has the buttons for its boss.
#pragma once

#include "battle/BattleTypeInfo.h"
#include "engine/async/Task.h"
#include "ui/View.h"

#include <array>

namespace lantern {

class UIHpBar;
class UILobbyArenaPlayer;
class UIPopupArenaRound;

class UILobbyBattle : public View
{
public:
    void ShowBattle(BattleType type); // a new one, or its next round
    void ShowBoss();                  // comes on
    void ShowBossEnd(bool bClear);
    void RefreshAutoBoss();
    bool HasAutoStopped() const; // by itself, with the last fight
    void RefreshStage();

    void OnCreate() override;
    void OnUpdate() override;

private:
    void ShowDefeat();
    Task<> ShowAutoIsOffAsync();
    struct Banner;
    void ShowBanner(const Banner& banner);
    void HideBanners();
    void ShowKills();
    void ShowBossGauge();
    void WatchBoss(bool bWon);
    static void ShowBuffs(UIHpBar& bar);
    void ShowScore();
    void ShowSeconds();

    void TryStartStageBoss();
    void OnClickAutoBoss();
    void OnClickRetryBoss();
    void GiveUp();

    std::array<SceneObject*, 4> m_panels{}; // by BattlePanel
    std::array<UILobbyArenaPlayer*, 2> m_players{};
    UIHpBar* m_bossBar = nullptr;
    UIHpBar* m_dungeonBar = nullptr;
    UIPopupArenaRound* m_round = nullptr;
    Routine m_flight;            // of a banner
    double m_bossTime = -100;    // when the last boss fight ended
    bool m_bInRow = false;       // of automatic boss fights
    double m_fanfareTime = -100; // when a banner flew by
    std::string m_bossStage;     // its title
    bool m_bAuto = false;        // it was fought by itself
    bool m_bBossStands = false;
    bool m_bWon = false;
    double m_lastBlowTime = -100;
    double m_shownScore = -1;
    int m_shownSeconds = -1;
};

} // namespace lantern
