#include "net/Outcome.h"

#include "engine/device/Log.h"

#include <algorithm>
#include <fmt/format.h>
#include <iterator>

namespace lantern {

namespace {

// Throws an error again on the other side.
struct Kind
{
    Outcome outcome;
    bool (*isOfIt)(const std::exception&);
    void (*raise)(const std::string& why);
    const char* sentence = nullptr; // instead of its own, which is logged
};
template <class Error>
constexpr Kind MakeKind(Outcome outcome, const char* sentence = nullptr)
{
    return {outcome, [](const std::exception& error) { return dynamic_cast<const Error*>(&error) != nullptr; },
            [](const std::string& why) { throw Error(why); }, sentence};
}

// The first that fits counts.
constexpr Kind Kinds[] = {
    MakeKind<TooBusy>(wire::Answer::BUSY),
    MakeKind<WorldRolledBack>(wire::Answer::ROLLED_BACK),
    MakeKind<SessionOver>(wire::Answer::SESSION_OVER),
    MakeKind<AccountLimitReached>(wire::Answer::ACCOUNT_LIMIT),
    MakeKind<OtherVersion>(wire::Answer::OTHER_VERSION),
    MakeKind<AccessDenied>(wire::Answer::REFUSED),
    MakeKind<ValueUnreadable>(wire::Answer::UNREADABLE),
    MakeKind<ConnectionLost>(wire::Answer::UNAVAILABLE, "the server can't reach its database"),
    // Clients send it again until there is room.
    MakeKind<DiskFull>(wire::Answer::UNAVAILABLE, "the server's disk is full"),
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

wire::Answer MakeRefusal(const std::exception_ptr& thrown)
{
    wire::Answer answer;
    try {
        std::rethrow_exception(thrown);
    } catch (const std::exception& error) {
        const Kind& kind = *std::ranges::find_if(Kinds, [&](const Kind& each) { return each.isOfIt(error); });
        answer.set_outcome(kind.outcome);
        answer.set_content(kind.sentence ? kind.sentence : error.what());
        if (kind.sentence)
            LogProblem(error.what());
    }
    return answer;
}

void Throw(const wire::Answer& refusal)
{
    for (const Kind& kind : Kinds)
        if (kind.outcome == refusal.outcome())
            kind.raise(refusal.content());
    throw OtherVersion("the server is too new for this client");
}

} // namespace lantern
