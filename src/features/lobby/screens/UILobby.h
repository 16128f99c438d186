// The lobby: the road on which the party fights automatically, and the buttons around it. The player's data is redrawn
// when a record reports a change; the state of the fight is read in each frame.
#pragma once

#include "battle/BattleObserver.h"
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
    void Refresh(LobbyPart part); // something that it shows of the player has changed
    void RefreshDots();           // something may have become ready to claim
    void ShowControls(bool bShown) override;
    SceneObject* FindCounter(GoodsType goods) override;
    bool CheckEscKey() override;

    void PointAtTask(); // points a finger at what the guide asks for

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

    void Steer();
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
    std::vector<UILobbyRewardText*> m_rewardTexts; // the newest first

    std::int64_t m_level = 0;    // that is shown
    float m_levelSize = 0;       // of its letters
    double m_levelUpTime = -100; // when one was last celebrated
    Routine m_levelUp;           // shows it again when nothing hides it any more

    EnumArray<GoodsType, double> m_rewards{}; // since the last line
    double m_secondsToReward = 0;
    double m_secondsToDots = 0;
};

} // namespace lantern
