// The outcome of a call. An exception that is thrown in the service is thrown again in the client.
#pragma once

#include "engine/documents/StoreError.h"
#include "net/world.pb.h"

#include <exception>
#include <string>
#include <string_view>

namespace lantern {

using Outcome = wire::Answer::Outcome;

// The client may try again after a while.
struct TooBusy : StoreError
{
    using StoreError::StoreError;
};

const char* GetName(Outcome outcome); // in metrics

// The answer for an exception in a call. The message of an internal error is logged with the call and its user, and the
// client gets a general one.
wire::Answer MakeRefusal(const std::exception_ptr& thrown, std::string_view call, const std::string& user);
// Throws the same exception in the client.
[[noreturn]] void Throw(const wire::Answer& refusal);

} // namespace lantern
