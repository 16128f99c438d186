// The ways to draw clovers: for an advert, or two or ten for drops.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

namespace lantern {

class CloverButtons : public View
{
public:
    static constexpr int Most = 10; // at once

    void OnCreate() override;
    void SetHandlers(std::function<void()> advert, std::function<void(int)> draw);
    void Refresh() const;
};

// Draws, and shows what came. Nothing happens when the player can't pay: that was said.
Task<> DrawClovers(int count);
Task<> DrawCloversByAdvert();

} // namespace lantern
