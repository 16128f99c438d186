// Banners and effects for the arrival, defeat and victory of the stage's boss. In a series of automatic fights only the
// first arrival and victory get a banner, but every defeat does. None of it delays the fight.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

#include <string>

namespace lantern {

class BattleUnit;

class BossPresentation : public View // on the middle of the lobby
{
public:
    static const BattleUnit& GetBoss(); // or the first of several

    void ShowArrival(std::string stage); // its title
    void ShowEnd(bool bClear);
    void Hide();

    void Watch(bool bWon);                        // each frame of the fight: the boss lands, the last blow falls
    void SetAuto(bool bAuto) { m_bAuto = bAuto; } // the player has switched it himself
    bool HasAutoStopped() const;                  // by itself

private:
    struct Banner;
    void Show(const Banner& banner);
    void ShowDefeat();
    Task<> ShowAutoIsOffAsync();

    Routine m_flight; // of a banner
    std::string m_stage;
    bool m_bAuto = false;  // it is fought by itself
    bool m_bInRow = false; // so soon after the last one
    bool m_bBossStands = false;
    bool m_bWon = false;
    double m_endTime = -100;     // when the last fight ended
    double m_fanfareTime = -100; // when a banner flew by
    double m_lastBlowTime = -100;
};

} // namespace lantern
