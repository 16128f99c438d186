// A short text that pops in and goes by itself: what the game says, and in a banner of its own what operators say.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

#include <string>

namespace lantern {

class UIMessage : public View
{
public:
    // Replaces the current text. During a fade-in its time starts afterwards.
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
