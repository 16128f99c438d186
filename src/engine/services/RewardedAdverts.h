// Rewarded adverts. The next one is loaded in advance.
#pragma once

#include "engine/async/Task.h"

namespace lantern {

class RewardedAdverts
{
public:
    virtual ~RewardedAdverts() = default;

    virtual void Load() = 0; // starts loading the next one; it may take a while, and there may be none
    virtual bool IsReady() const = 0;
    // True if it was watched to the end; false if the player closed it before, or it could not be shown.
    virtual Task<bool> Show() = 0;
};

} // namespace lantern
