// How calls end, on both sides: what a service throws while it works on one is thrown again where the game waits.
#pragma once

#include "engine/documents/StoreError.h"
#include "net/world.pb.h"

#include <exception>

namespace lantern {

using Outcome = wire::Answer::Outcome;

// Whoever asked may ask again after a while.
struct TooBusy : StoreError
{
    using StoreError::StoreError;
};

const char* GetName(Outcome outcome); // for monitoring

// How the call ended in which this was thrown, with a sentence for the game. What concerns nobody out there is logged.
wire::Answer MakeRefusal(const std::exception_ptr& thrown);
// The same on the game's side.
[[noreturn]] void Throw(const wire::Answer& refusal);

} // namespace lantern
