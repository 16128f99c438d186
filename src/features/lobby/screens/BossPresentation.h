// How the lobby tells of the stage's boss: that it comes, falls or wins. Of a row of automatic fights only the first
// one is announced and celebrated, and the last one, for the row ends there. Nobody waits for any of it.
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
