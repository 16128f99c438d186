// The dodge run: dragging a finger anywhere on the screen moves the runner (see DodgeRun).
#pragma once

#include "engine/async/Task.h"
#include "features/dungeons/DodgeRun.h"
#include "ui/shared/TimedScreen.h"

#include <vector>

namespace lantern {

class AnimatedModel;

class UIPopupAvoidDungeon : public TimedScreen
{
public:
    void OnCreate() override;
    void Reset();
    void OnUpdate() override;
    void OnClickEsc() override; // only after the run

private:
    void MoveRunner(Vec2 delta);
    void ShowObjects();
    void AddClovers(int count); // to the player's record and the display
    Task<> EndGame();

    DodgeRun m_run;
    bool m_bPlaying = false;
    AnimatedModel* m_runner = nullptr;
    std::vector<SceneObject*> m_rockets;
    std::vector<SceneObject*> m_clovers;
};

} // namespace lantern
