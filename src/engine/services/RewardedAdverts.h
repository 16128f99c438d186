// Adverts that give the player something for watching them. One is fetched ahead of time.
#pragma once

#include "engine/async/Task.h"

namespace lantern {

class RewardedAdverts
{
public:
    virtual ~RewardedAdverts() = default;

    virtual void Load() = 0; // asks for the next one; it may take a while, and there may be none
    virtual bool IsReady() const = 0;
    // True once it has earned its reward; false when the player closed it before, or it could not be shown.
    virtual Task<bool> Show() = 0;
};

} // namespace lantern
