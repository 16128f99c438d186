// Buttons to draw clovers: for an advert, or two or ten for clover drops.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

namespace lantern {

class CloverButtons : public View
{
public:
    static constexpr int MaxCount = 10; // per draw

    void OnCreate() override;
    void SetHandlers(std::function<void()> advert, std::function<void(int)> draw);
    void Refresh() const;
};

// Draws and opens the result screen; only shows a message if the player can't afford it.
Task<> DrawClovers(int count);
Task<> DrawCloversByAdvert();

} // namespace lantern
