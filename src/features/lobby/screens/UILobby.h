// The lobby: the road on which the party fights automatically, and the buttons around it. Player data is
// redrawn when a record reports a change; the state of the battle, in each frame.
#pragma once

#include "battle/BattleObserver.h"
#include "core/GoodsTypes.h"
#include "player/PlayerHost.h"
#include "ui/MainScreen.h"

#include <vector>

namespace lantern {

class Joystick;
class UILobbyBattle;
class UILobbyChar;
class UILobbyGuide;
class UILobbyMenu;
class UILobbyRewardText;

class UILobby : public MainScreen, private BattleObserver
{
public:
    void Reset() override;
    void Refresh(LobbyPart part); // after a change of the player's data
    void RefreshDots();           // something may have become ready to claim
    void ShowControls(bool bShown) override;
    SceneObject* FindCounter(GoodsType goods) override;
    bool CheckEscKey() override;

    void PointAtTask(); // points a finger at the guide's current task

    void OnCreate() override;
    void OnDestroy() override;
    void OnUpdate() override;

private:
    void OnBattleChanged(BattleType type) override;
    void OnPartyChanged() override;
    void OnStageBossAppeared() override;
    void OnStageBossEnded(bool bClear) override;
    void OnReward(GoodsType goods, double amount) override;
    void OnBattleEnded(const BattleResult& result) override;

    void RefreshGold();
    void RefreshExp();
    void RefreshNickName();
    void ShowLevelUp();
    void LightUpLevel();
    void RefreshProfile();
    void RefreshChar();
    void RefreshHotTime();
    void RefreshGuild();
    void ShowDeck();
    void ShowChat();

    void HandleInput();
    void ShowAdBuffs();
    void ShowRewards();

    void OnClickChat();
    Task<> OnClickGuild();
    void ShowDeckSelect();
    void HideDeckSelect();
    void SelectDeck(int deck);

    UILobbyBattle* m_battle = nullptr;
    UILobbyGuide* m_guide = nullptr;
    UILobbyMenu* m_menu = nullptr;
    Joystick* m_joystick = nullptr;
    std::vector<UILobbyChar*> m_chars;
    std::vector<UILobbyRewardText*> m_rewardTexts; // newest first

    std::int64_t m_shownLevel = 0;
    float m_levelFontSize = 0;
    double m_levelUpTime = -100; // of the last animation with the whole party
    Routine m_levelUp;           // repeats the animation once no screen hides it

    EnumArray<GoodsType, double> m_rewards{}; // that no line shows yet
    double m_secondsToReward = 0;
    double m_secondsToDots = 0;
};

} // namespace lantern
