// The handlers of all calls that clients make to a world's service. They run on its worker threads.
#pragma once

#include "net/Admission.h"
#include "net/Calls.h"
#include "net/Subscriptions.h"
#include "net/WorldWorkers.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace lantern {

class CallHandlers
{
public:
    CallHandlers(const ServiceSettings& settings, Admission& admission, Subscriptions& subscriptions);

    struct CallHandler
    {
        std::string_view name;
        bool isSignIn = false;
        // Returns the content of the answer. Exceptions are answers, too: see MakeRefusal.
        std::function<std::string(DatabaseWorld&, ClientSession&, const std::string& request)> answer;
    };
    const CallHandler& Find(const ClientSession& session, uint32_t kind) const; // throws before the handshake

    uint64_t GetConflicts() const { return m_conflicts; } // commits refused because they had read outdated documents

private:
    template <class Request, class Answer>
    void Register(const Call<Request, Answer>& call,
                  void (CallHandlers::*answer)(DatabaseWorld&, ClientSession&, const Request&, Answer&),
                  bool isSignIn = false);

    void Begin(DatabaseWorld&, ClientSession&, const wire::Handshake&, wire::HandshakeAnswer&);
    void Get(DatabaseWorld&, ClientSession&, const wire::GetRequest&, wire::Snapshot&);
    void GetAll(DatabaseWorld&, ClientSession&, const wire::GetAllRequest&, wire::Snapshots&);
    void Query(DatabaseWorld&, ClientSession&, const wire::QueryRequest&, wire::Snapshots&);
    void Commit(DatabaseWorld&, ClientSession&, const wire::CommitRequest&, wire::CommitAnswer&);
    void Watch(DatabaseWorld&, ClientSession&, const wire::Document&, wire::Nothing&);
    void FindUser(DatabaseWorld&, ClientSession&, const wire::Nothing&, wire::Session&);
    void Challenge(DatabaseWorld&, ClientSession&, const wire::Nothing&, wire::ChallengeAnswer&);
    void SignIn(DatabaseWorld&, ClientSession&, const wire::Credential&, wire::Session&);
    void Link(DatabaseWorld&, ClientSession&, const wire::Credential&, wire::LinkAnswer&);
    void SignOut(DatabaseWorld&, ClientSession&, const wire::Nothing&, wire::Nothing&);
    void GetWebPage(DatabaseWorld&, ClientSession&, const wire::WebSignInRequest&, wire::WebSignInAnswer&);
    void FindWebSignInResult(DatabaseWorld&, ClientSession&, const wire::WebSignInRequest&, wire::WebSignInAnswer&);
    void RevokeConsent(DatabaseWorld&, ClientSession&, const wire::WebSignInRequest&, wire::WebSignInAnswer&);

    const ServiceSettings& m_settings;
    const std::string m_process; // random id of this process
    Admission& m_admission;
    Subscriptions& m_subscriptions;
    std::unordered_map<uint32_t, CallHandler> m_handlers; // by kind
    std::atomic<uint64_t> m_conflicts = 0;
};

} // namespace lantern
