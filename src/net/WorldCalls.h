// What games may ask of a world, and how it is answered: each call by one of the workers.
#pragma once

#include "net/Audience.h"
#include "net/Calls.h"
#include "net/WorldGate.h"
#include "net/WorldWorkers.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace lantern {

class WorldCalls
{
public:
    WorldCalls(const ServiceSettings& settings, WorldGate& gate, Audience& audience);

    struct Offer
    {
        std::string_view name;
        bool isSignIn = false;
        // Returns what the game gets. What is thrown is the answer, too.
        std::function<std::string(WorldFile&, Visitor&, const std::string& request)> answer;
    };
    const Offer& Find(const Visitor& visitor, uint32_t kind) const; // throws when he can't have it

    uint64_t GetConflicts() const { return m_conflicts; } // commits that came too late

private:
    template <class Request, class Answer>
    void Serve(const Call<Request, Answer>& call,
               void (WorldCalls::*answer)(WorldFile&, Visitor&, const Request&, Answer&), bool isSignIn = false);

    void Begin(WorldFile&, Visitor&, const wire::Greeting&, wire::Welcome&);
    void Get(WorldFile&, Visitor&, const wire::GetRequest&, wire::Snapshot&);
    void GetAll(WorldFile&, Visitor&, const wire::GetAllRequest&, wire::Snapshots&);
    void Query(WorldFile&, Visitor&, const wire::QueryRequest&, wire::Snapshots&);
    void Commit(WorldFile&, Visitor&, const wire::CommitRequest&, wire::CommitAnswer&);
    void Watch(WorldFile&, Visitor&, const wire::Document&, wire::Nothing&);
    void FindUser(WorldFile&, Visitor&, const wire::Nothing&, wire::Session&);
    void Challenge(WorldFile&, Visitor&, const wire::Nothing&, wire::ChallengeAnswer&);
    void SignIn(WorldFile&, Visitor&, const wire::Credential&, wire::Session&);
    void Link(WorldFile&, Visitor&, const wire::Credential&, wire::LinkAnswer&);
    void SignOut(WorldFile&, Visitor&, const wire::Nothing&, wire::Nothing&);
    void DeleteAccount(WorldFile&, Visitor&, const wire::Nothing&, wire::Nothing&);
    void GetWebPage(WorldFile&, Visitor&, const wire::WebQuestion&, wire::WebAnswer&);
    void FindConsent(WorldFile&, Visitor&, const wire::WebQuestion&, wire::WebAnswer&);
    void TakeBackConsent(WorldFile&, Visitor&, const wire::WebQuestion&, wire::WebAnswer&);

    const ServiceSettings& m_settings;
    const std::string m_process; // tells this service from those that were there before
    WorldGate& m_gate;
    Audience& m_audience;
    std::unordered_map<uint32_t, Offer> m_offers; // by kind
    std::atomic<uint64_t> m_conflicts = 0;
};

} // namespace lantern
