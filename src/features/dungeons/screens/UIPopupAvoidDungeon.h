// The dodge run: a finger anywhere on the screen pushes Wick about the square.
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
    void Push(Vec2 by);
    void ShowRun();
    void ShowClovers(int picked);
    Task<> EndGame();

    DodgeRun m_run;
    bool m_bPlaying = false;
    AnimatedModel* m_runner = nullptr;
    std::vector<SceneObject*> m_rockets;
    std::vector<SceneObject*> m_clovers;
};

} // namespace lantern
