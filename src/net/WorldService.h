// A world for games on other machines: the same rules, accounts and documents, asked over the network. Any number of
// these may stand before one database.
#pragma once

#include "engine/documents/WorldFile.h"
#include "net/Audience.h"
#include "net/CallLimits.h"
#include "net/Certificates.h"
#include "net/HangingCalls.h"
#include "net/ServiceCall.h"
#include "net/ServiceMeter.h"
#include "net/ServiceSettings.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <grpcpp/grpcpp.h>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

namespace lantern {

class WorldService : public grpc::CallbackGenericService
{
public:
    explicit WorldService(ServiceSettings settings);
    ~WorldService() override; // once the server has ended

    void EndStreams() { m_audience.Close(); } // games go on with another process, or wait

    bool IsWell() const; // the database answers
    std::string WriteMetrics();

private:
    using Context = grpc::CallbackServerContext;
    using Reactor = ServiceCall;

    grpc::ServerGenericBidiReactor* CreateReactor(grpc::GenericCallbackServerContext* context) override;
    template <class Request, class Answer>
    void Serve(const char* call, Reactor* (WorldService::*begin)(Context*, const Request*, Answer*));

    // The request has come when the call's work begins.
    Reactor* Get(Context*, const wire::GetRequest*, wire::Snapshot*);
    Reactor* GetAll(Context*, const wire::GetAllRequest*, wire::Snapshots*);
    Reactor* Query(Context*, const wire::QueryRequest*, wire::Snapshots*);
    Reactor* Commit(Context*, const wire::CommitRequest*, wire::CommitAnswer*);
    Listener* Watch(Context*);
    Reactor* FindUser(Context*, const wire::Nothing*, wire::Session*);
    Reactor* Challenge(Context*, const wire::Nothing*, wire::ChallengeAnswer*);
    Reactor* SignIn(Context*, const wire::Credential*, wire::Session*);
    Reactor* Link(Context*, const wire::Credential*, wire::LinkAnswer*);
    Reactor* SignOut(Context*, const wire::Nothing*, wire::Nothing*);
    Reactor* DeleteAccount(Context*, const wire::Nothing*, wire::Nothing*);
    Reactor* GetWebPage(Context*, const wire::WebQuestion*, wire::WebAnswer*);
    Reactor* FindConsent(Context*, const wire::WebQuestion*, wire::WebAnswer*);
    Reactor* TakeBackConsent(Context*, const wire::WebQuestion*, wire::WebAnswer*);

    // Runs `work` on one of the service's threads. What it throws is the answer.
    using Work = std::function<void(WorldFile&, const std::string& session)>;
    Reactor* Do(Context* context, const char* call, Work work, bool isSignIn = false);
    std::vector<CallsAtOnce::Caller> GetCallers(const Context& context, int mostOfSession, int mostOfAddress) const;
    grpc::Status Refuse(Context* context, const std::string& session, bool isSignIn);
    grpc::Status Try(WorldFile& world, const std::string& session, const std::string& written, const Work& work);
    void CheckAge(WorldFile& world, const std::string& session, const std::string& written) const;
    bool AddJob(std::function<void(WorldFile&)> job);
    void RunJobs(std::stop_token stop, WorldFile& world);
    void Tend(std::stop_token stop);
    size_t CountJobs();

    const std::string m_secret;  // of the challenges
    const std::string m_process; // tells this service from those that were there before
    const ServiceSettings m_settings;
    using BeginCall = std::function<grpc::ServerGenericBidiReactor*(Context*)>;
    std::unordered_map<std::string, BeginCall> m_served; // by the call's path
    CallLimits m_calls;                                  // of a session
    CallLimits m_signIns;                                // of an address
    CallLimits m_newcomers;                              // the same for accounts that it makes
    CallLimits m_strangers;                              // the same for all calls of those who aren't signed in
    CallsAtOnce m_atOnce;
    CallsAtOnce m_streams; // that are open
    HangingCalls m_hanging;
    Audience m_audience;
    ServiceMeter m_meter;
    std::atomic<uint64_t> m_conflicts = 0;
    std::atomic<UtcTime> m_tended = UtcTime();
    std::atomic<std::chrono::steady_clock::time_point> m_lastSign = std::chrono::steady_clock::now(); // of the database

    std::mutex m_mutex;
    std::condition_variable_any m_wake;
    std::deque<std::function<void(WorldFile&)>> m_jobs; // guarded
    std::vector<std::unique_ptr<WorldFile>> m_worlds;   // one for each thread
    std::vector<std::jthread> m_threads;                // last: they end first
};

} // namespace lantern
