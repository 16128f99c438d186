// Asks players for consent to personalised adverts where the law requires it. The advert provider supplies the form.
#pragma once

#include "engine/async/Task.h"

namespace lantern {

enum class ConsentStatus
{
    Unknown,
    Required, // the player has to be asked
    NotRequired,
    Obtained
};

class ConsentService
{
public:
    virtual ~ConsentService() = default;

    virtual Task<bool> Update() = 0; // updates the status; false if that fails
    virtual ConsentStatus GetStatus() const = 0;
    virtual Task<bool> ShowForm() = 0; // until it is closed, with or without an answer; false if there is none
};

} // namespace lantern
