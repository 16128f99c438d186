// Banners and effects for the stage boss: its arrival, and the party's victory or defeat. In a series of automatic
// fights only the first arrival and victory get a banner, but every defeat does. None of it delays the battle.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

#include <string>

namespace lantern {

class BattleUnit;

class BossPresentation : public View // on the object of UILobbyBattle
{
public:
    static const BattleUnit& GetBoss(); // the first one of several

    void ShowArrival(std::string stage); // `stage`: the title
    void ShowEnd(bool bClear);
    void Hide();

    void ShowHits(bool bWon); // each frame of the battle: effects when the boss lands, and when it is defeated
    void SetAuto(bool bAuto) { m_bAuto = bAuto; } // the player has switched auto boss
    bool HasAutoStopped() const;                  // auto boss has switched itself off

private:
    struct Banner;
    void Show(const Banner& banner);
    void ShowDefeat();
    Task<> ShowAutoStoppedAsync();

    Routine m_banner;
    std::string m_stage;
    bool m_bAuto = false;     // auto boss has started the fight
    bool m_bInSeries = false; // the fight began soon after the last one
    bool m_bBossFights = false;
    bool m_bWon = false;
    double m_endTime = -100; // of the last fight
    double m_bannerTime = -100;
    double m_slowMotionTime = -100;
};

} // namespace lantern
