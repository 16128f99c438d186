#include "net/WorldService.h"

#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/documents/DocumentText.h"
#include "net/KeyProof.h"

#include <algorithm>
#include <charconv>
#include <ctime>
#include <fmt/format.h>
#include <sstream>
#include <utility>

namespace lantern {

namespace {

constexpr size_t LongestQueue = 2000; // jobs; whoever comes then is told to come again
constexpr int CallsPerSignIn = 10;    // until a player is known; half of them would do
constexpr size_t LongestSession = 64; // letters; the limits remember them for a while
constexpr size_t LongestGame = 64;    // of the mark by which a game tells its commits from others; it is stored
constexpr double WorkOfACall = 0.005; // seconds of a processor; most calls take a tenth of it
// A game makes one call after the other and has one stream. Those that it gave up may still be there for a while.
constexpr int CallsOfASession = 4, CallsOfAnAddress = 128;
constexpr int StreamsOfASession = 16, StreamsOfAnAddress = 1000;
constexpr size_t LargeRequest = 64 << 10; // bytes; who has everything saves as much when he comes back
constexpr int MostLargeRequests = 256;    // of all games, that wait for their turn
constexpr double SecondsPerDay = std::chrono::seconds(std::chrono::days(1)).count();
constexpr std::chrono::seconds TendEvery{1};
constexpr std::chrono::seconds LongestSilence{15}; // of the database, until games are better sent elsewhere

std::string GetPath(const char* call)
{
    return fmt::format("/{}/{}", wire::World::service_full_name(), call);
}

std::string GetEntry(const grpc::CallbackServerContext& context, const char* name)
{
    const auto found = context.client_metadata().find(name);
    return found == context.client_metadata().end() ? "" : std::string(found->second.data(), found->second.size());
}

std::string GetAddress(const grpc::CallbackServerContext& context)
{
    return FindCallersNetwork(context.peer());
}

// What this thread has worked, in seconds, without its waiting.
double GetOwnTime()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Who comes to a server first has it settled. That is the world's work: he doesn't owe for it.
thread_local double workForAll = 0; // seconds, in the call that this thread answers

DocumentWorld CountWelcomes(DocumentWorld world)
{
    if (world.welcome)
        world.welcome = [welcome = std::move(world.welcome)](auto& documents, const DocumentReference& newcomer) {
            const double begin = GetOwnTime();
            welcome(documents, newcomer);
            workForAll += GetOwnTime() - begin;
        };
    return world;
}

// For monitoring.
const char* GetOutcome(const grpc::Status& status)
{
    switch (status.error_code()) {
    case grpc::StatusCode::OK:
        return "ok";
    case grpc::StatusCode::PERMISSION_DENIED:
    case grpc::StatusCode::UNAUTHENTICATED:
    case grpc::StatusCode::FAILED_PRECONDITION:
    case grpc::StatusCode::INVALID_ARGUMENT:
        return "refused";
    case grpc::StatusCode::RESOURCE_EXHAUSTED:
    case grpc::StatusCode::NOT_FOUND:
        return "busy";
    default:
        return "fault";
    }
}

void CheckCount(int named, int most = MostNamed)
{
    if (named > most)
        throw AccessDenied("nobody asks for so much at once");
}

void WriteSnapshot(const DocumentSnapshot& read, const DocumentVersion& version, wire::Snapshot& answer)
{
    WriteWire(version, *answer.mutable_version());
    answer.set_fields(WriteFields(read.data));
    answer.set_lacks_fields(!read.isWhole);
}

// What of a transaction's state isn't the newest any more. Takes everything back, the commit's number too.
struct Outdated
{
};

// What players may call this world, by its certificate. Nearly all call it the same.
class WorldNames
{
public:
    explicit WorldNames(std::filesystem::path certificateFile) : m_file(std::move(certificateFile)) {}

    bool Has(const std::string& name)
    {
        const std::string certificate = ReadFile(m_file).value_or(""); // there may be a new one
        std::lock_guard lock(m_mutex);
        if (certificate == m_certificate && name == m_name)
            return true;
        if (name != GetFingerprint(certificate) && !BelongsTo(certificate, name))
            return false;
        m_certificate = certificate;
        m_name = name;
        return true;
    }

private:
    const std::filesystem::path m_file;
    std::mutex m_mutex;
    std::string m_certificate; // guarded, as is the last name that it bore
    std::string m_name;
};

// Players sign in by a key of their own. A proof names the world as they know it: by a name or by its fingerprint.
DocumentWorld CheckKeys(DocumentWorld world, const std::filesystem::path& certificateFile, std::string secret)
{
    const auto names = std::make_shared<WorldNames>(certificateFile);
    world.platformIdentityCheck = [=](const Credential& credential) -> std::optional<std::string> {
        const auto proof = ReadKeyProof(credential.token);
        if (!proof || !IsChallenge(secret, proof->challenge) || !names->Has(proof->world))
            return std::nullopt;
        return proof->key;
    };
    return world;
}

ServiceSettings Complete(ServiceSettings settings, const std::string& secret)
{
    settings.world = CheckKeys(CountWelcomes(std::move(settings.world)), settings.certificate, secret);
    return settings;
}

// The same in all processes that share a key, and nobody can tell the key from it.
std::string DeriveSecret(const std::filesystem::path& keyFile)
{
    return Authenticate(ReadFile(keyFile).value_or(ToHex(RandomBytes(32))), "challenges");
}

} // namespace

WorldService::WorldService(ServiceSettings settings)
    : m_secret(DeriveSecret(settings.key)),
      m_process(ToHex(RandomBytes(8))),
      m_settings(Complete(std::move(settings), m_secret)),
      m_calls(m_settings.callsPerSecond, m_settings.callsAtOnce),
      m_signIns(m_settings.signInsPerSecond, m_settings.signInsAtOnce),
      m_newcomers(m_settings.signInsPerSecond > 0 ? m_settings.newcomersPerDay / SecondsPerDay : 0,
                  m_settings.newcomersPerDay),
      m_strangers(m_settings.signInsPerSecond * CallsPerSignIn, m_settings.signInsAtOnce * CallsPerSignIn),
      m_hanging(m_settings.mostHangingBytes, m_settings.longestHanging),
      m_audience(m_settings.place, m_settings.world)
{
    m_served[GetPath("Watch")] = [this](Context* context) { return Watch(context); };
    Serve("Get", &WorldService::Get);
    Serve("GetAll", &WorldService::GetAll);
    Serve("Query", &WorldService::Query);
    Serve("Commit", &WorldService::Commit);
    Serve("FindUser", &WorldService::FindUser);
    Serve("Challenge", &WorldService::Challenge);
    Serve("SignIn", &WorldService::SignIn);
    Serve("Link", &WorldService::Link);
    Serve("SignOut", &WorldService::SignOut);
    Serve("DeleteAccount", &WorldService::DeleteAccount);
    Serve("GetWebPage", &WorldService::GetWebPage);
    Serve("FindConsent", &WorldService::FindConsent);
    Serve("TakeBackConsent", &WorldService::TakeBackConsent);
    DocumentWorld world = m_settings.world;
    for (int i = 0; i < m_settings.workers; ++i, ++world.seed) // each picks others at random
        m_worlds.push_back(std::make_unique<WorldFile>(m_settings.place, world));
    for (const auto& world : m_worlds)
        m_threads.emplace_back([this, &world = *world](std::stop_token stop) { RunJobs(stop, world); });
    m_threads.emplace_back([this](std::stop_token stop) { Tend(stop); });
}

WorldService::~WorldService() = default;

// --- jobs ---

bool WorldService::AddJob(std::function<void(WorldFile&)> job)
{
    {
        std::lock_guard lock(m_mutex);
        if (m_jobs.size() >= LongestQueue)
            return false;
        m_jobs.push_back(std::move(job));
    }
    m_wake.notify_one();
    return true;
}

void WorldService::RunJobs(std::stop_token stop, WorldFile& world)
{
    for (;;) {
        std::unique_lock lock(m_mutex);
        m_wake.wait(lock, stop, [this] { return !m_jobs.empty(); });
        if (m_jobs.empty())
            return;
        const auto job = std::move(m_jobs.front());
        m_jobs.pop_front();
        lock.unlock();
        job(world);
    }
}

void WorldService::Tend(std::stop_token stop)
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::unique_ptr<WorldFile> world;
    do {
        try {
            if (!world)
                world = std::make_unique<WorldFile>(m_settings.place, m_settings.world);
            world->Tend();
            m_tended = world->GetTendTime();
            world->FindUser("nobody"); // the database answers
            m_lastSign = std::chrono::steady_clock::now();
        } catch (const std::exception& error) {
            LogProblem(fmt::format("looking after the world: {}", error.what()));
        }
        std::condition_variable_any().wait_for(lock, stop, TendEvery, [] { return false; });
    } while (!stop.stop_requested());
}

bool WorldService::IsWell() const
{
    return std::chrono::steady_clock::now() - m_lastSign.load() < LongestSilence;
}

std::string WorldService::WriteMetrics()
{
    const auto seconds = [](auto time) { return std::chrono::duration<double>(time).count(); };
    std::vector<ServiceMeter::Figure> figures{
        {"players_connected", "Games that listen.", static_cast<double>(m_audience.GetCount())},
        {"jobs_waiting", "Calls that no thread has taken yet.", static_cast<double>(CountJobs())},
        {"conflicts", "Commits since the start that came too late and were sent again by their games.",
         static_cast<double>(m_conflicts)},
        {"database_silent_seconds", "Since the database last answered.",
         seconds(std::chrono::steady_clock::now() - m_lastSign.load())}};
    if (const UtcTime tended = m_tended; tended != UtcTime())
        figures.push_back({"upkeep_age_seconds",
                           "Since rankings were last drawn up. Only the process that does it tells.",
                           seconds(Clock::Get().GetUtcNow() - tended)});
    return m_meter.Write(figures);
}

size_t WorldService::CountJobs()
{
    std::lock_guard lock(m_mutex);
    return m_jobs.size();
}

// --- calls ---

template <class Request, class Answer>
void WorldService::Serve(const char* call, Reactor* (WorldService::*begin)(Context*, const Request*, Answer*))
{
    m_served[GetPath(call)] = [=, this](Context* context) {
        auto request = std::make_unique<Request>();
        auto answer = std::make_unique<Answer>();
        Reactor* const reactor = (this->*begin)(context, request.get(), answer.get());
        reactor->SetMessages(std::move(request), std::move(answer));
        return reactor;
    };
}

grpc::ServerGenericBidiReactor* WorldService::CreateReactor(grpc::GenericCallbackServerContext* context)
{
    const auto served = m_served.find(context->method());
    return served != m_served.end() ? served->second(context) : CallbackGenericService::CreateReactor(context);
}

// Whose calls are counted. Behind a balancer all come from one address.
std::vector<CallsAtOnce::Caller> WorldService::GetCallers(const Context& context, int mostOfSession,
                                                          int mostOfAddress) const
{
    std::vector<CallsAtOnce::Caller> callers;
    if (const std::string session = GetEntry(context, SessionEntry); !session.empty() && m_settings.callsPerSecond > 0)
        callers.push_back({session, mostOfSession});
    if (m_settings.signInsPerSecond > 0)
        callers.push_back({GetAddress(context), mostOfAddress});
    return callers;
}

WorldService::Reactor* WorldService::Do(Context* context, const char* call, Work work, bool isSignIn)
{
    auto* const reactor = new ServiceCall(*context, m_hanging);
    const auto finish = [=, this, begin = std::chrono::steady_clock::now()](const grpc::Status& status) {
        m_meter.Count(call, GetOutcome(status), std::chrono::steady_clock::now() - begin);
        const auto now = Clock::Get().GetUtcNow().time_since_epoch().count();
        context->AddTrailingMetadata(TimeEntry, std::to_string(now));
        context->AddTrailingMetadata(ProcessEntry, m_process);
        reactor->End(status);
    };
    const std::string session = GetEntry(*context, SessionEntry), written = GetEntry(*context, WrittenEntry);
    if (const grpc::Status refusal = Refuse(context, session, isSignIn); !refusal.ok()) {
        finish(refusal);
        return reactor;
    }
    const auto place = m_atOnce.Take(GetCallers(*context, CallsOfASession, CallsOfAnAddress));
    if (!place) {
        finish({grpc::StatusCode::RESOURCE_EXHAUSTED, "too many calls at once"});
        return reactor;
    }
    work = [reactor, work = std::move(work)](WorldFile& world, const std::string& from) {
        reactor->Unpack(); // only now: it may become many times as large
        work(world, from);
    };
    const auto job = [=, this, work = std::move(work)](WorldFile& world) {
        const auto begin = GetOwnTime();
        const grpc::Status status =
            context->IsCancelled() ? grpc::Status::CANCELLED : Try(world, session, written, work);
        const double calls = (GetOwnTime() - begin - std::exchange(workForAll, 0)) / WorkOfACall;
        session.empty() ? m_strangers.Charge(GetAddress(*context), calls) : m_calls.Charge(session, calls);
        finish(status); // the context goes with it
    };
    reactor->Read([=, this] {
        const bool isLarge = reactor->GetSize() > LargeRequest;
        const auto room = isLarge ? m_atOnce.Take({{"large requests", MostLargeRequests}}) : place;
        if (!room || !AddJob([job, room](WorldFile& world) { job(world); }))
            finish({grpc::StatusCode::RESOURCE_EXHAUSTED, "the world has too much to do"});
    });
    return reactor;
}

grpc::Status WorldService::Refuse(Context* context, const std::string& session, bool isSignIn)
{
    const std::string protocol = GetEntry(*context, ProtocolEntry);
    int number = 0;
    std::from_chars(protocol.data(), protocol.data() + protocol.size(), number);
    if (number != WireProtocol)
        return {grpc::StatusCode::FAILED_PRECONDITION,
                number < WireProtocol ? "this game is too old for the world" : "the world is too old for this game"};
    if (isSignIn && !m_signIns.Take(GetAddress(*context)))
        return {grpc::StatusCode::RESOURCE_EXHAUSTED, "too many sign-ins from this address"};
    if (session.size() > LongestSession)
        return {grpc::StatusCode::UNAUTHENTICATED, "this is no session"};
    const bool isStranger = session.empty() || !m_calls.Knows(session); // it may be made up
    if ((isStranger && !m_strangers.Take(GetAddress(*context))) || (!session.empty() && !m_calls.Take(session)))
        return {grpc::StatusCode::RESOURCE_EXHAUSTED, "too many calls"};
    return grpc::Status::OK;
}

// Whoever puts an older world into the place of this one ends its services before. So only games that come from
// another one are asked what they know.
void WorldService::CheckAge(WorldFile& world, const std::string& session, const std::string& written) const
{
    std::istringstream entry(written);
    std::string process;
    int64_t time = 0;
    if (entry >> process >> time && process != m_process &&
        !world.HasWritten(session, UtcTime(std::chrono::milliseconds(time))))
        throw WorldWentBack("the world has gone back to an older state");
}

grpc::Status WorldService::Try(WorldFile& world, const std::string& session, const std::string& written,
                               const Work& work)
{
    try {
        CheckAge(world, session, written);
        work(world, session);
        return grpc::Status::OK;
    } catch (const WorldWentBack& older) {
        return {grpc::StatusCode::ABORTED, older.what()};
    } catch (const SessionOver& over) {
        return {grpc::StatusCode::UNAUTHENTICATED, over.what()};
    } catch (const NoNewAccount& refusal) {
        return {grpc::StatusCode::NOT_FOUND, refusal.what()};
    } catch (const AccessDenied& refusal) {
        if (!session.empty() && world.FindUser(session).empty())
            return {grpc::StatusCode::UNAUTHENTICATED, "nobody is signed in with this session any more"};
        return {grpc::StatusCode::PERMISSION_DENIED, refusal.what()};
    } catch (const ValueUnreadable& refusal) {
        return {grpc::StatusCode::INVALID_ARGUMENT, refusal.what()};
    } catch (const ConnectionLost& error) {
        LogProblem(error.what());
        return {grpc::StatusCode::UNAVAILABLE, "the world's database is away"};
    } catch (const DiskFull& error) { // games keep what they have, and send it again until there is room
        LogProblem(error.what());
        return {grpc::StatusCode::UNAVAILABLE, "the world's disk is full"};
    } catch (const std::exception& error) { // may speak of files, which concern nobody out there
        LogProblem(error.what());
        return {grpc::StatusCode::INTERNAL, "the world has a fault"};
    }
}

// --- documents ---

WorldService::Reactor* WorldService::Get(Context* context, const wire::GetRequest* request, wire::Snapshot* answer)
{
    return Do(context, "Get", [=](WorldFile& world, const std::string& session) {
        CheckCount(request->fields_size());
        const DocumentReference document = ReadWire(request->document());
        const auto get = [&](DocumentReader& documents) {
            const auto read = documents.Get(document, {request->fields().begin(), request->fields().end()});
            WriteSnapshot(read, world.GetVersion(document), *answer);
        };
        world.Read(session, get, LargestAnswer);
    });
}

WorldService::Reactor* WorldService::GetAll(Context* context, const wire::GetAllRequest* request,
                                            wire::Snapshots* answer)
{
    return Do(context, "GetAll", [=](WorldFile& world, const std::string& session) {
        CheckCount(request->documents_size(), static_cast<int>(MostReadAtOnce));
        CheckCount(request->fields_size());
        const std::vector<std::string> fields(request->fields().begin(), request->fields().end());
        std::vector<DocumentReference> named;
        for (const wire::Document& document : request->documents())
            named.push_back(ReadWire(document));
        const auto getAll = [&](DocumentReader& documents) {
            answer->Clear();
            const std::vector<DocumentSnapshot> read = documents.GetAll(named, fields);
            for (size_t i = 0; i < named.size(); ++i)
                WriteSnapshot(read[i], world.GetVersion(named[i]), *answer->add_found());
        };
        world.Read(session, getAll, LargestReadAtOnce);
    });
}

WorldService::Reactor* WorldService::Query(Context* context, const wire::QueryRequest* request, wire::Snapshots* answer)
{
    return Do(context, "Query", [=](WorldFile& world, const std::string& session) {
        CheckCount(request->fields_size());
        const DocumentQuery query = ReadWire(*request);
        const auto find = [&](DocumentReader& documents) {
            answer->Clear();
            for (const DocumentSnapshot& found : documents.Query(query)) {
                wire::Snapshot& snapshot = *answer->add_found();
                snapshot.mutable_document()->set_id(found.id);
                snapshot.set_fields(WriteFields(found.data));
            }
        };
        world.Read(session, find, LargestAnswer);
    });
}

WorldService::Reactor* WorldService::Commit(Context* context, const wire::CommitRequest* request,
                                            wire::CommitAnswer* answer)
{
    const auto check = [=](WorldFile& world, const ExpectedWrite& expected) {
        answer->Clear();
        const std::vector<DocumentVersion> versions = world.GetVersions(expected.read);
        for (int i = 0; i < request->read_size(); ++i)
            if (versions[i] != ReadWire(request->read(i).version()))
                *answer->add_outdated() = request->read(i).document();
        return answer->outdated().empty();
    };
    const auto write = [=](WorldFile& world, DocumentTransaction& documents, const ExpectedWrite& expected,
                           const std::vector<Document>& changes) {
        if (!check(world, expected))
            throw Outdated();
        for (int i = 0; i < request->writes_size(); ++i)
            if (request->writes(i).removes())
                documents.Remove(expected.written[i]);
            else
                documents.Merge(expected.written[i], changes[i]);
        const std::vector<DocumentVersion> versions = world.GetVersions(expected.written);
        for (int i = 0; i < request->writes_size(); ++i) {
            if (request->writes(i).removes())
                continue;
            wire::Snapshot& written = *answer->add_written();
            *written.mutable_document() = request->writes(i).document();
            WriteWire(versions[i], *written.mutable_version());
        }
    };
    return Do(context, "Commit", [=, this](WorldFile& world, const std::string& session) {
        CheckCount(request->read_size());
        CheckCount(request->writes_size(), MostWritten);
        if (request->game().size() > LongestGame)
            throw AccessDenied("no game is called so");
        ExpectedWrite expected{.mostRead = MostReadToWrite};
        for (const wire::Snapshot& read : request->read())
            expected.read.push_back(ReadWire(read.document()));
        if (request->writes().empty())
            return world.Read(session, [&](DocumentReader&) { check(world, expected); }, 0);
        std::vector<Document> changes; // read before others wait for this
        for (const wire::Change& change : request->writes()) {
            expected.written.push_back(ReadWire(change.document()));
            changes.push_back(change.removes() ? Document() : ReadFields(change.fields()));
            for (const auto& [name, value] : changes.back())
                expected.fields.push_back(name);
        }
        if (std::ranges::any_of(request->writes(), &wire::Change::removes))
            expected.fields.clear(); // what goes is read whole
        try {
            const bool isNew = world.Write(
                session, [&](DocumentTransaction& documents) { write(world, documents, expected, changes); },
                request->outlives_power_cut() ? Durability::PowerCut : Durability::ProcessEnd, expected,
                WriteNumber{request->game(), request->number()});
            if (!isNew) // it was written, and an attempt may have begun to answer
                answer->Clear();
            if (world.HasNews())
                m_audience.LookSoon();
        } catch (const Outdated&) { // the answer says what
            ++m_conflicts;
        }
    });
}

Listener* WorldService::Watch(Context* context)
{
    const std::string session = GetEntry(*context, SessionEntry), written = GetEntry(*context, WrittenEntry);
    const auto place = m_streams.Take(GetCallers(*context, StreamsOfASession, StreamsOfAnAddress));
    m_hanging.AddStream(*context);
    const auto listener = m_audience.Open({context, [this, place](Context* ended) { m_hanging.Remove(*ended); }});
    if (!place)
        listener->End({grpc::StatusCode::RESOURCE_EXHAUSTED, "nobody listens so often at once"});
    else if (const grpc::Status refusal = Refuse(context, session, false); !refusal.ok())
        listener->End(refusal);
    else if (!AddJob([=, this](WorldFile& world) {
                 try {
                     CheckAge(world, session, written);
                     listener->Begin(world.FindUser(session));
                 } catch (const WorldWentBack& older) {
                     listener->End({grpc::StatusCode::ABORTED, older.what()});
                 } catch (const std::exception& error) {
                     LogProblem(error.what());
                     listener->End({grpc::StatusCode::UNAVAILABLE, "the world's database is away"});
                 }
             }))
        listener->End({grpc::StatusCode::RESOURCE_EXHAUSTED, "the world has too much to do"});
    return listener.get();
}

// --- accounts ---

WorldService::Reactor* WorldService::FindUser(Context* context, const wire::Nothing*, wire::Session* answer)
{
    return Do(context, "FindUser",
              [=](WorldFile& world, const std::string& session) { answer->set_user_id(world.FindUser(session)); });
}

WorldService::Reactor* WorldService::Challenge(Context* context, const wire::Nothing*, wire::ChallengeAnswer* answer)
{
    return Do(context, "Challenge",
              [=, this](WorldFile&, const std::string&) { answer->set_challenge(MakeChallenge(m_secret)); });
}

WorldService::Reactor* WorldService::SignIn(Context* context, const wire::Credential* request, wire::Session* answer)
{
    const auto signIn = [=, this](WorldFile& world, const std::string&) {
        bool isWelcome = false; // the database may have this done more than once
        world.UseAccounts([&](AccountRegister& accounts) {
            answer->Clear();
            if (const auto opened = accounts.SignIn(ReadWire(*request))) {
                isWelcome = isWelcome || !opened->isNew || m_newcomers.Take(GetAddress(*context));
                if (!isWelcome) // takes the account back
                    throw NoNewAccount("too many new accounts from this address today");
                answer->set_user_id(opened->userId);
                answer->set_token(opened->token);
                m_calls.Take(opened->token); // no stranger from here on
            }
        });
    };
    return Do(context, "SignIn", signIn, true);
}

WorldService::Reactor* WorldService::Link(Context* context, const wire::Credential* request, wire::LinkAnswer* answer)
{
    const auto link = [=](WorldFile& world, const std::string& session) {
        world.UseAccounts([&](AccountRegister& accounts) {
            answer->set_result(static_cast<int>(accounts.Link(session, ReadWire(*request))));
        });
    };
    return Do(context, "Link", link, true);
}

WorldService::Reactor* WorldService::SignOut(Context* context, const wire::Nothing*, wire::Nothing*)
{
    return Do(context, "SignOut", [](WorldFile& world, const std::string& session) {
        world.UseAccounts([&](AccountRegister& accounts) { accounts.SignOut(session); });
    });
}

WorldService::Reactor* WorldService::DeleteAccount(Context* context, const wire::Nothing*, wire::Nothing*)
{
    return Do(context, "DeleteAccount", [](WorldFile& world, const std::string& session) {
        world.UseAccounts([&](AccountRegister& accounts) { accounts.DeleteAccount(session); });
    });
}

WorldService::Reactor* WorldService::GetWebPage(Context* context, const wire::WebQuestion* request,
                                                wire::WebAnswer* answer)
{
    return Do(context, "GetWebPage", [=, this](WorldFile&, const std::string&) {
        if (m_settings.getWebPage)
            answer->set_text(m_settings.getWebPage(request->text(), static_cast<uint16_t>(request->port())));
    });
}

WorldService::Reactor* WorldService::FindConsent(Context* context, const wire::WebQuestion* request,
                                                 wire::WebAnswer* answer)
{
    return Do(context, "FindConsent", [=](WorldFile& world, const std::string&) {
        world.UseAccounts([&](AccountRegister& accounts) {
            const WebConsent consent = accounts.FindConsent(request->text());
            answer->set_state(consent.state);
            answer->set_text(consent.accessToken);
        });
    });
}

WorldService::Reactor* WorldService::TakeBackConsent(Context* context, const wire::WebQuestion* request,
                                                     wire::WebAnswer*)
{
    const auto takeBack = [=, this](WorldFile&, const std::string&) {
        if (m_settings.takeBackConsent)
            m_settings.takeBackConsent(request->text());
    };
    return Do(context, "TakeBackConsent", takeBack, true);
}

} // namespace lantern
