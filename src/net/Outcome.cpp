#include "net/Outcome.h"

#include "engine/device/Log.h"

#include <algorithm>
#include <fmt/format.h>
#include <iterator>

namespace lantern {

namespace {

// Maps an exception to the outcome in an answer, and back.
struct ErrorMapping
{
    Outcome outcome;
    bool (*matches)(const std::exception&);
    void (*raise)(const std::string& why);
    const char* message = nullptr; // for the client, instead of the exception's own, which is logged
};
template <class Error>
constexpr ErrorMapping MapError(Outcome outcome, const char* message = nullptr)
{
    return {outcome, [](const std::exception& error) { return dynamic_cast<const Error*>(&error) != nullptr; },
            [](const std::string& why) { throw Error(why); }, message};
}

// The first match counts.
constexpr ErrorMapping ErrorMappings[] = {
    MapError<TooBusy>(wire::Answer::BUSY),
    MapError<WorldRolledBack>(wire::Answer::ROLLED_BACK),
    MapError<SessionOver>(wire::Answer::SESSION_OVER),
    MapError<AccountLimitReached>(wire::Answer::ACCOUNT_LIMIT),
    MapError<OtherVersion>(wire::Answer::OTHER_VERSION),
    MapError<AccessDenied>(wire::Answer::REFUSED),
    MapError<ValueUnreadable>(wire::Answer::UNREADABLE),
    MapError<ConnectionLost>(wire::Answer::UNAVAILABLE, "the server can't reach its database"),
    // Clients retry until there is space.
    MapError<DiskFull>(wire::Answer::UNAVAILABLE, "the server's disk is full"),
    {wire::Answer::FAULT, [](const std::exception&) { return true; },
     [](const std::string& why) { throw StoreError(fmt::format("error on the server: {}", why)); }, "internal error"},
};

} // namespace

const char* GetName(Outcome outcome)
{
    switch (outcome) {
    case wire::Answer::OK:
        return "ok";
    case wire::Answer::BUSY:
    case wire::Answer::ACCOUNT_LIMIT:
        return "busy";
    case wire::Answer::UNAVAILABLE:
    case wire::Answer::FAULT:
        return "fault";
    default:
        return "refused";
    }
}

wire::Answer MakeRefusal(const std::exception_ptr& thrown, std::string_view call, const std::string& user)
{
    wire::Answer answer;
    try {
        std::rethrow_exception(thrown);
    } catch (const std::exception& error) {
        const ErrorMapping& mapping =
            *std::ranges::find_if(ErrorMappings, [&](const ErrorMapping& each) { return each.matches(error); });
        answer.set_outcome(mapping.outcome);
        answer.set_content(mapping.message ? mapping.message : error.what());
        if (mapping.outcome == wire::Answer::FAULT)
            LogProblem(fmt::format("{} failed: {}", call, error.what()),
                       user.empty() ? "" : fmt::format("player {}", user));
        else if (mapping.message)
            LogProblem(error.what());
    }
    return answer;
}

void Throw(const wire::Answer& refusal)
{
    for (const ErrorMapping& mapping : ErrorMappings)
        if (mapping.outcome == refusal.outcome())
            mapping.raise(refusal.content());
    throw OtherVersion("the server is too new for this client");
}

} // namespace lantern
