// The panel of the player's current task: a step of the guide or the story, or a mission. A tap claims the reward of a
// finished task, and otherwise opens the screen where it is done.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

namespace lantern {

class UILobbyGuide : public View
{
public:
    void Refresh();
    void PointAtTask(); // points a finger at its button in the lobby, or else at this panel
    void OnCreate() override;

private:
    Task<> RunGuide();
    void ToggleGuideHide();
    void OpenTask();
};

} // namespace lantern
