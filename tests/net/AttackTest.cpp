// What a changed game may try: it is told which rule it breaks, and nobody else notices.
#include "engine/device/Log.h"
#include "HalfSentCall.h"
#include "ServiceFixture.h"

#include <functional>
#include <mutex>

namespace lantern {
namespace {

class AttackTest : public ServiceTest
{
protected:
    AttackTest()
    {
        SetLogSink([this](const std::string& line) {
            const std::lock_guard lock(m_mutex);
            m_log += line + "\n";
        });
    }
    ~AttackTest() override
    {
        host.reset();
        SetLogSink({});
    }
    std::string GetLog()
    {
        const std::lock_guard lock(m_mutex);
        return m_log;
    }

private:
    std::mutex m_mutex;
    std::string m_log;
};

TEST_F(AttackTest, BadRequestsHearTheRuleAndLeaveNoTrace)
{
    using Service = wire::World::Stub;
    const std::string session = SignIn();
    const auto service = Call();
    const auto ask = [&](auto call, const auto& request, auto answer, const std::string& as) {
        grpc::ClientContext context;
        ServiceLink::AddEntries(context, as);
        return ((*service).*call)(&context, request, &answer);
    };
    auto commit = [&, number = 0](int reads, int writes, const std::string& id, const std::string& fields) mutable {
        wire::CommitRequest request;
        request.set_number(++number);
        for (int i = 0; i < reads; ++i)
            WriteWire({"User", std::to_string(i)}, *request.add_read()->mutable_document());
        for (int i = 0; i < writes; ++i) {
            WriteWire({"User", id}, *request.add_writes()->mutable_document());
            request.mutable_writes(i)->set_fields(fields);
        }
        return ask(&Service::Commit, request, wire::CommitAnswer(), session);
    };
    const auto get = [&](const std::string& id, int fields, const std::string& as) {
        wire::GetRequest request;
        WriteWire({"User", id}, *request.mutable_document());
        for (int i = 0; i < fields; ++i)
            request.add_fields();
        return ask(&Service::Get, request, wire::Snapshot(), as);
    };
    const auto getAll = [&](int documents) {
        wire::GetAllRequest request;
        for (int i = 0; i < documents; ++i)
            WriteWire({"User", "large"}, *request.add_documents());
        return ask(&Service::GetAll, request, wire::Snapshots(), session);
    };
    ASSERT_TRUE(commit(0, 1, "large", "{\"A\":\"" + std::string(LargestReadAtOnce / 2, 'a') + "\"}").ok());
    const std::string zero("a\0b", 3);

    struct Attack
    {
        const char* name;
        std::function<grpc::Status()> run;
        grpc::StatusCode code;
    };
    const Attack attacks[] = {
        {"no map", [&] { return commit(0, 1, "u", "[]"); }, grpc::StatusCode::INVALID_ARGUMENT},
        {"half a map", [&] { return commit(0, 1, "u", "{\"A\":"); }, grpc::StatusCode::INVALID_ARGUMENT},
        {"no number", [&] { return commit(0, 1, "u", "{\"A\":NaN}"); }, grpc::StatusCode::INVALID_ARGUMENT},
        {"endless depth", [&] { return commit(0, 1, "u", std::string(100'000, '[')); },
         grpc::StatusCode::INVALID_ARGUMENT},
        {"a name that no database keeps", [&] { return commit(0, 1, zero, "{\"A\":1}"); },
         grpc::StatusCode::PERMISSION_DENIED},
        {"endless reads", [&] { return commit(MostNamed + 1, 0, "u", "{}"); }, grpc::StatusCode::PERMISSION_DENIED},
        {"endless writes", [&] { return commit(0, MostWritten + 1, "u", "{}"); }, grpc::StatusCode::PERMISSION_DENIED},
        {"a million fields", [&] { return get("u", LargestRequest / 2 - 100, session); },
         grpc::StatusCode::PERMISSION_DENIED},
        {"one large document many times", [&] { return getAll(MostReadAtOnce); }, grpc::StatusCode::PERMISSION_DENIED},
        {"too many documents", [&] { return getAll(MostReadAtOnce + 1); }, grpc::StatusCode::PERMISSION_DENIED},
        {"an endless session", [&] { return get("u", 0, std::string(5000, 'x')); }, grpc::StatusCode::UNAUTHENTICATED},
    };
    for (const Attack& attack : attacks) {
        const grpc::Status status = attack.run();
        EXPECT_EQ(status.error_code(), attack.code) << attack.name << ": " << status.error_message();
        EXPECT_FALSE(status.error_message().empty()) << attack.name;
        EXPECT_LT(status.error_message().size(), 200u) << attack.name;
    }
    EXPECT_EQ(GetLog(), "") << "a disk would fill with it";
}

// A request with something in it that nobody asks for, as newer games may send.
std::string MakeRequest(size_t size)
{
    std::string request{'\x7a', static_cast<char>(0x80 | (size & 0x7f)), static_cast<char>(size >> 7)};
    return request + std::string(size, 'x');
}

TEST_F(AttackTest, HalfSentCallsTakeNoMoreMemoryThanTheyMay)
{
    const std::string piece(10'000, 'x');
    constexpr size_t Others = 20;
    settings.mostHangingBytes = piece.size() * (Others + 2);
    settings.longestHanging = std::chrono::hours(1); // nobody here is ended for being slow
    host.reset();
    Open();
    const std::string path = "/lantern.wire.World/Challenge", request = MakeRequest(100);
    HalfSentCall slow(address.port, path, request.size());
    slow.Send(request.substr(0, 50));

    const auto leave = [&](const std::string& where, int pieces) { // says that it will be larger than anything allowed
        auto call = std::make_unique<HalfSentCall>(address.port, where, 1 << 30);
        while (pieces-- > 0)
            call->Send(piece);
        return call;
    };
    const auto greedy = leave(path, 4), greedyStream = leave("/lantern.wire.World/Watch", 3);
    std::vector<std::unique_ptr<HalfSentCall>> others;
    while (others.size() < Others)
        others.push_back(leave(path, 1));
    greedy->ReadEnd(); // waits until the service has had enough
    greedyStream->ReadEnd();

    slow.Send(request.substr(50), true);
    EXPECT_NE(slow.ReadEnd().find("grpc-status\x01"
                                  "0"),
              std::string::npos)
        << "who is only slow isn't to blame";
}

// However little an account may store, enough of them would fill a disk.
TEST_F(AttackTest, AnAddressMakesOnlySoManyAccounts)
{
    settings.newcomersPerDay = 2;
    host.reset();
    Open();
    const auto game = Join(address);
    const auto signIn = [&](const char* secret) {
        const auto user = std::make_shared<std::string>();
        Finish(game->UseAccounts([=](AccountRegister& accounts) {
            *user = accounts.SignIn({CredentialKind::Guest, secret}).value().userId;
        }));
        return *user;
    };
    const std::string ann = signIn("ann");
    signIn("bob");
    for (int attempt = 0; attempt < 2; ++attempt) // the first has left nothing that the second could find
        EXPECT_THROW(signIn("eve"), NoNewAccount);
    EXPECT_EQ(signIn("ann"), ann);

    settings.signInsPerSecond = 0; // a balancer stands before it, and all come from there
    host.reset();
    Open();
    for (const char* secret : {"eve", "mallory", "trudy"})
        EXPECT_NE(signIn(secret), "");
}

// It gives up only where nobody answers.
TEST_F(AttackTest, AGameThatIsToldToWaitGoesOn)
{
    settings.callsPerSecond = 20;
    settings.callsAtOnce = 1;
    settings.signInsPerSecond = 0.015; // of strangers it takes a call every seven seconds
    settings.signInsAtOnce = 1;
    host.reset();
    Open();
    const auto ann = Join(address);
    ann->SetSession(SignIn());
    const auto isWelcome = [service = Call()] {
        grpc::ClientContext context;
        ServiceLink::AddEntries(context, "");
        wire::ChallengeAnswer answer;
        return service->Challenge(&context, wire::Nothing(), &answer).ok();
    };
    while (isWelcome())
        continue;

    constexpr int Times = 30;
    std::vector<Task<>> tasks;
    for (int i = 0; i < Times; ++i)
        tasks.push_back(ann->Transact([](DocumentTransaction& documents) {
            const DocumentReference document{"User", "u"};
            documents.Merge(document, {{"Count", documents.Get(document).data.Get<int64_t>("Count", 0) + 1}});
        }));
    for (Task<>& task : tasks)
        Finish(std::move(task));
    EXPECT_TRUE(ann->IsReachable());
    EXPECT_EQ(Finish(ann->Get({"User", "u"})).data, (Document{{"Count", Times}}));
}

} // namespace
} // namespace lantern
