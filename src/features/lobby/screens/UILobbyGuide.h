// The note of what to do next: a step of the guide, of the story, or a mission. A tap takes the reward of a finished
// one; otherwise it leads to the place where it is done.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

namespace lantern {

class UILobbyGuide : public View
{
public:
    void Refresh();
    void PointAtTask(); // where the lobby has it and it isn't done yet; else at the note itself
    void OnCreate() override;

private:
    Task<> RunGuide();
    void ToggleGuideHide();
    void Lead();
};

} // namespace lantern
