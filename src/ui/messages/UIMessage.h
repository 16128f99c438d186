// Toast message: a short text that pops in and disappears after some seconds. Those of the game and of the operators
// have separate banners.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

#include <string>

namespace lantern {

class UIMessage : public View
{
public:
    // Replaces the current text. While the screen fades in, its time doesn't start.
    void ShowMessage(const std::string& text, double seconds);

    void OnCreate() override;

private:
    SceneObject* m_message = nullptr;
    float m_scale = 1;
    Routine m_hiding;
};

class UIMessageSystem : public UIMessage
{
};

class UIMessageGM : public UIMessage
{
};

} // namespace lantern
