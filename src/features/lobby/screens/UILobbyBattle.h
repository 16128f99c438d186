// The middle of the lobby: the state of the running battle, and its buttons. It has four panels:
// for normal stages, bosses, dungeons and duels.
#pragma once

#include "battle/BattleTypeInfo.h"
#include "ui/View.h"

#include <array>

namespace lantern {

class BossPresentation;
class UIHpBar;
class UILobbyArenaPlayer;
class UIPopupArenaRound;

class UILobbyBattle : public View
{
public:
    void ShowBattle(BattleType type); // a new battle, or its next round
    void ShowBoss();                  // the stage boss appears
    void ShowBossEnd(bool bClear);
    void RefreshAutoBoss();
    bool HasAutoStopped() const;    // auto boss has switched itself off after the last fight
    void SuppressAutoStoppedHint(); // the player gave up the fight or changed the party
    void RefreshStage();

    void OnCreate() override;
    void OnUpdate() override;

private:
    void ShowKills();
    void ShowBossGauge();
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
    BossPresentation* m_boss = nullptr;
    double m_shownScore = -1;
    int m_shownSeconds = -1;
};

} // namespace lantern
