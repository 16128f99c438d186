// Attacks by unauthenticated and modified clients. Others aren't affected, and a refused call is told the reason.
#include "engine/device/Log.h"
#include "engine/device/Owned.h"
#include "engine/web/WebServer.h"
#include "MisbehavingClient.h"
#include "net/Outcome.h"
#include "ServiceFixture.h"

#include <functional>
#include <future>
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
    void RestartHost()
    {
        host.reset();
        Open();
    }
    std::unique_ptr<MisbehavingClient> Connect(const std::string& session = {}) const
    {
        auto client = std::make_unique<MisbehavingClient>(address.port);
        client->Open();
        client->Ask(Calls::Begin, MakeHandshake(session));
        return client;
    }

private:
    std::mutex m_mutex;
    std::string m_log;
};

TEST_F(AttackTest, PlayersCanSaveDuringAttacks)
{
    constexpr int Many = 20;
    constexpr size_t MaxHeldBytes = 2 << 20;
    settings.connectionLimits = {.maxUnauthenticatedPerNetwork = 4, .maxMessageBytes = MaxHeldBytes};
    settings.signInsPerSecond = 0.01;
    settings.signInBurst = Many;
    RestartHost();
    const auto honest = Join(address);
    SignIn(*honest, "ann");
    std::vector<std::unique_ptr<MisbehavingClient>> attackers;
    const auto connect = [&] {
        return attackers.emplace_back(std::make_unique<MisbehavingClient>(address.port)).get();
    };
    const std::string session = SignIn();

    const std::pair<const char*, std::function<void()>> attacks[] = {
        {"headers that never end",
         [&] {
             for (int i = 0; i < Many; ++i)
                 connect()->Write("GET /world HTTP/1.1\r\nHost: " + std::string(1000, 'x'));
         }},
        {"requests without reading answers",
         [&] {
             for (int i = 0; i < Many; ++i)
                 Connect()->Ask(Calls::Challenge, {});
         }},
        {"large messages that never end",
         [&] {
             for (size_t held = 0; held <= MaxHeldBytes; held += MaxRequestBytes - 1) {
                 const auto& game = attackers.emplace_back(Connect(session));
                 game->Read();
                 game->SendFragment(std::string(MaxRequestBytes - 1, 'x'), false);
             }
         }},
        {"made-up sessions",
         [&] {
             Outcome last = wire::Answer::OK;
             while (last != wire::Answer::BUSY) {
                 const auto client = Connect(std::string(64, 'f'));
                 last = client->Read().outcome();
             }
         }},
    };
    for (int day = 0; const auto& [name, attack] : attacks) {
        SCOPED_TRACE(name);
        attack();
        const Document fields{{"Day", ++day}};
        Finish(honest->Merge({"User", "u"}, fields));
        EXPECT_EQ(Finish(honest->Get({"User", "u"})).data, fields);
        attackers.clear();
    }
}

// Other subscribers of the document stay connected.
TEST_F(AttackTest, SubscriberThatNeverReadsIsDisconnected)
{
    settings.connectionLimits.maxMessageBytes = 4 << 20;
    RestartHost();
    const DocumentReference channel{"Chat", "c"};
    const auto stalled = Connect(SignIn());
    stalled->Read();
    wire::Document wanted;
    ToWire(channel, wanted);
    stalled->Ask(Calls::Watch, wanted);
    const auto honest = Join(address);
    SignIn(*honest, "bob");
    int64_t received = 0;
    const auto listener =
        honest->Listen(channel, [&](const DocumentSnapshot& chat) { received = chat.data.Get<int64_t>("Line", 0); });
    constexpr int Lines = 40; // together more than the limit and the socket buffers
    const std::string words(500'000, 'x');
    for (int line = 1; line <= Lines; ++line) {
        Finish(honest->Merge(channel, {{"Line", line}, {"Words", words + std::to_string(line)}}));
        ASSERT_TRUE(RunFramesUntil([&] { return received == line; }));
    }
    EXPECT_LT(stalled->ReadAll().size(), Lines * words.size()) << "everything was sent";
}

TEST_F(AttackTest, DuplicateSubscriptionNotifiesOnce)
{
    const DocumentReference channel{"Chat", "c"};
    const auto client = Connect(SignIn());
    wire::Document wanted;
    ToWire(channel, wanted);
    for (int time = 0; time < 2; ++time)
        client->Ask(Calls::Watch, wanted);
    for (int answers = 0; answers < 3;) // the first is that of the handshake
        answers += client->Read().number() != 0;
    const auto honest = Join(address);
    SignIn(*honest, "bob");
    const auto countUpdatesUntil = [&](const char* line) {
        Finish(honest->Merge(channel, {{line, 1}}));
        for (int updates = 1;; ++updates)
            if (client->Read().content().find(line) != std::string::npos)
                return updates;
    };
    countUpdatesUntil("first");
    EXPECT_EQ(countUpdatesUntil("second"), 1);
}

// The connection stays open, but without a user.
TEST_F(AttackTest, SignedOutSubscriberReceivesOnlyPublicUpdates)
{
    struct Rules : OpenRules
    {
        Refusal CheckRead(const AccessContext& context, const DocumentReference& document, Document&) const override
        {
            return context.user.empty() && document.collection == "Chat" ? Refusal("not for nobody") : Refusal();
        }
    };
    settings.world.rules = std::make_shared<Rules>();
    RestartHost();
    const DocumentReference channel{"Chat", "c"}, open{"Login", "l"};
    const std::string session = SignIn();
    const auto client = Connect(session);
    for (const DocumentReference& document : {channel, open}) {
        wire::Document wanted;
        ToWire(document, wanted);
        client->Ask(Calls::Watch, wanted);
    }
    for (int answers = 0; answers < 3;) // the first is that of the handshake
        answers += client->Read().number() != 0;
    RawClient(address, session).Get(Calls::SignOut);

    const auto honest = Join(address);
    SignIn(*honest, "bob");
    bool isHeard = false;
    const auto listener =
        honest->Listen(channel, [&](const DocumentSnapshot& chat) { isHeard = chat.data.Has("secret"); });
    Finish(honest->Merge(channel, {{"secret", 1}}));
    ASSERT_TRUE(RunFramesUntil([&] { return isHeard; }));
    Finish(honest->Merge(open, {{"public", 1}}));
    std::string received;
    while (received.find("public") == std::string::npos)
        received += client->Read().content();
    EXPECT_EQ(received.find("secret"), std::string::npos);
}

// The client gets all answers, however late: the service makes the next one only after the last was read.
TEST_F(AttackTest, UnreadAnswersDelayFurtherCalls)
{
    constexpr int Questions = 60; // together more than the limit and the socket buffers
    settings.connectionLimits.maxMessageBytes = 4 << 20;
    RestartHost();
    const auto honest = Join(address);
    SignIn(*honest, "bob");
    const std::string words(500'000, 'x');
    Finish(honest->Merge({"User", "large"}, {{"Words", words}}));
    const std::string session = SignIn();
    const auto stalled = Connect(session);
    stalled->Read();
    wire::GetRequest request;
    ToWire({"User", "large"}, *request.mutable_document());
    for (int i = 0; i < Questions; ++i)
        stalled->Ask(Calls::Get, request);
    RawClient other(address, session);
    for (int i = 0; i < Questions; ++i) // meanwhile the service could have answered all
        other.Get(Calls::Get, request);
    for (int i = 0; i < Questions; ++i)
        ASSERT_GT(stalled->Read().content().size(), words.size());
}

TEST_F(AttackTest, MemoryLimitSparesSlowClient)
{
    settings.connectionLimits.maxMessageBytes = 600'000;
    RestartHost();
    const std::string session = SignIn();
    const auto slow = Connect(session), greedy = Connect(session);
    slow->Read();
    greedy->Read();
    wire::Call call;
    call.set_number(7);
    call.set_kind(Calls::Challenge.kind);
    call.set_request(std::string("\x7a\x80\x20", 3) + std::string(4096, 'x')); // a field that a newer client may send
    const std::string text = call.SerializeAsString();
    slow->SendFragment(text.substr(0, 2000), false);
    greedy->SendFragment(std::string(MaxRequestBytes - 1, 'x'), false);
    greedy->ReadAll(); // until the service disconnects
    slow->SendFragment(text.substr(2000), true);
    const wire::Answer answer = slow->Read();
    EXPECT_EQ(answer.number(), 7u);
    EXPECT_EQ(answer.outcome(), wire::Answer::OK) << answer.content();
}

TEST_F(AttackTest, InvalidRequestsAreDeniedAndNotLogged)
{
    const std::string session = SignIn();
    RawClient client(address, session);
    const auto ask = [&](const auto& call, const auto& request) {
        return client.Ask(call.kind, request.SerializeAsString()).answer;
    };
    auto commit = [&, number = 0](int reads, int writes, const std::string& id, const std::string& fields) mutable {
        wire::CommitRequest request;
        request.set_number(++number);
        for (int i = 0; i < reads; ++i)
            ToWire({"User", std::to_string(i)}, *request.add_read()->mutable_document());
        for (int i = 0; i < writes; ++i) {
            ToWire({"User", id}, *request.add_writes()->mutable_document());
            request.mutable_writes(i)->set_fields(fields);
        }
        return ask(Calls::Commit, request);
    };
    const auto get = [&](const std::string& id, int fields) {
        wire::GetRequest request;
        ToWire({"User", id}, *request.mutable_document());
        for (int i = 0; i < fields; ++i)
            request.add_fields();
        return ask(Calls::Get, request);
    };
    const auto getAll = [&](int documents) {
        wire::GetAllRequest request;
        for (int i = 0; i < documents; ++i)
            ToWire({"User", "large" + std::to_string(i)}, *request.add_documents());
        return ask(Calls::GetAll, request);
    };
    const std::string large = "{\"A\":\"" + std::string(MaxBytesPerRead / 2, 'a') + "\"}";
    for (const char* id : {"large0", "large1", "large2"})
        ASSERT_EQ(commit(0, 1, id, large).outcome(), wire::Answer::OK);
    const std::string zero("a\0b", 3);

    struct Attack
    {
        const char* name;
        std::function<wire::Answer()> run;
        Outcome outcome;
    };
    const Attack attacks[] = {
        {"fields that aren't a map", [&] { return commit(0, 1, "u", "[]"); }, wire::Answer::UNREADABLE},
        {"an incomplete map", [&] { return commit(0, 1, "u", "{\"A\":"); }, wire::Answer::UNREADABLE},
        {"an invalid number", [&] { return commit(0, 1, "u", "{\"A\":NaN}"); }, wire::Answer::UNREADABLE},
        {"deeply nested arrays", [&] { return commit(0, 1, "u", std::string(100'000, '[')); },
         wire::Answer::UNREADABLE},
        {"a name with a zero byte", [&] { return commit(0, 1, zero, "{\"A\":1}"); }, wire::Answer::REFUSED},
        {"too many reads", [&] { return commit(MaxNamesPerCall + 1, 0, "u", "{}"); }, wire::Answer::REFUSED},
        {"too many writes", [&] { return commit(0, MaxWritesPerCommit + 1, "u", "{}"); }, wire::Answer::REFUSED},
        {"a million fields", [&] { return get("u", MaxRequestBytes / 2 - 100); }, wire::Answer::REFUSED},
        {"more fields than are parsed",
         [&] {
             std::string fields;
             for (int i = 0; i <= 2 * MaxNamesPerCall; ++i)
                 fields += std::string("\x12\0", 2);
             return client.Ask(Calls::Get.kind, fields + "\xff").answer;
         },
         wire::Answer::REFUSED},
        {"large documents", [&] { return getAll(3); }, wire::Answer::REFUSED},
        {"too many documents", [&] { return getAll(MaxDocumentsPerRead + 1); }, wire::Answer::REFUSED},
        {"a subscription to a name that isn't UTF-8",
         [&] {
             wire::Document document;
             ToWire({"Chat", "\xff"}, document);
             return ask(Calls::Watch, document);
         },
         wire::Answer::REFUSED},
        {"a malformed request", [&] { return client.Ask(Calls::Get.kind, "\xff").answer; }, wire::Answer::UNREADABLE},
        {"a second sign-in", [&] { return ask(Calls::SignIn, ToWire(Credential{CredentialKind::Guest, "eve"})); },
         wire::Answer::REFUSED},
        {"an overlong session",
         [&] {
             return RawClient(address)
                 .Ask(Calls::Begin.kind, MakeHandshake(std::string(5000, 'x')).SerializeAsString())
                 .answer;
         },
         wire::Answer::SESSION_OVER},
    };
    for (const Attack& attack : attacks) {
        const wire::Answer answer = attack.run();
        EXPECT_EQ(answer.outcome(), attack.outcome) << attack.name << ": " << answer.content();
        EXPECT_FALSE(answer.content().empty()) << attack.name;
        EXPECT_LT(answer.content().size(), 200u) << attack.name;
    }
    EXPECT_EQ(GetLog(), "") << "attacks must not fill the disk with log entries";
}

TEST_F(AttackTest, OversizedWriteIsRefusedBeforeParsing)
{
    struct SmallRules : OpenRules
    {
        Refusal CheckSize(const DocumentReference&, size_t bytes) const override
        {
            return bytes > 100 ? Refusal("too large") : Refusal();
        }
    };
    settings.world.rules = std::make_shared<SmallRules>();
    RestartHost();
    RawClient client(address, SignIn());
    wire::CommitRequest request;
    ToWire({"User", "u"}, *request.add_writes()->mutable_document());
    request.mutable_writes(0)->set_fields(std::string(101, '['));
    EXPECT_EQ(client.Ask(Calls::Commit.kind, request.SerializeAsString()).answer.outcome(), wire::Answer::REFUSED);
}

// Even though the channel has dropped the earlier messages.
TEST_F(AttackTest, ChatIsLimitedByPlayerAndNetwork)
{
    constexpr int Many = 1000, ManyPlayers = 50;
    settings.world.appendOnlyRules = {{{"Chat", "*"}, 1}};
    settings.callsPerSecond = settings.callBurst = 1e6;
    RestartHost();
    const auto talk = [&](const std::string& name) {
        RawClient client(address);
        client.Get(Calls::SignIn, ToWire(Credential{CredentialKind::Guest, name}));
        for (int lines = 0; lines < Many; ++lines) {
            wire::CommitRequest line;
            line.set_number(lines + 1);
            ToWire({"Chat", "c"}, *line.add_writes()->mutable_document());
            line.mutable_writes(0)->set_fields("{\"" + std::to_string(lines) + "\":1}");
            wire::CommitAnswer answer;
            if (client.Ask(Calls::Commit, line, answer) == wire::Answer::REFUSED)
                return lines;
        }
        return Many;
    };
    const int most = talk("0");
    EXPECT_LT(most, Many);
    int players = 1;
    while (players < ManyPlayers && talk(std::to_string(players)) > most / 2)
        ++players;
    EXPECT_GT(players, 2);
    EXPECT_LT(players, ManyPlayers);
}

// Dissolving a guild closes its channel.
TEST_F(AttackTest, ChatRateLimitAllowsClosingAChannel)
{
    settings.world.appendOnlyRules = {{{"Chat", "*"}, 1000}};
    RestartHost();
    RawClient client(address, SignIn());
    auto write = [&, number = 0](bool removes) mutable {
        wire::CommitRequest request;
        request.set_number(++number);
        ToWire({"Chat", "c"}, *request.add_writes()->mutable_document());
        request.mutable_writes(0)->set_removes(removes);
        request.mutable_writes(0)->set_fields("{\"" + std::to_string(number) + "\":1}");
        wire::CommitAnswer answer;
        return client.Ask(Calls::Commit, request, answer);
    };
    while (write(false) == wire::Answer::OK)
        continue;
    EXPECT_EQ(write(true), wire::Answer::OK);
}

TEST_F(AttackTest, RateLimitSpansSessionsOfPlayer)
{
    constexpr int AtOnce = 20;
    settings.callsPerSecond = 0.01;
    settings.callBurst = AtOnce;
    RestartHost();
    int answers = 0;
    for (int session = 0; session < 3; ++session) {
        RawClient client(address, SignIn());
        wire::ChallengeAnswer answer;
        while (answers <= AtOnce && client.Ask(Calls::Challenge, {}, answer) == wire::Answer::OK)
            ++answers;
    }
    EXPECT_LE(answers, AtOnce);
}

// In a busy channel every attempt would conflict.
TEST_F(AttackTest, ConcurrentChatMessagesDontConflict)
{
    constexpr int Many = 100;
    settings.world.appendOnlyRules = {{{"Chat", "*"}, 10}};
    settings.callsPerSecond = settings.callBurst = 1e6;
    RestartHost();
    RawClient client(address, SignIn());
    auto speak = [&, number = 0](const char* line) mutable { // with an outdated state of the channel
        wire::CommitRequest request;
        request.set_number(++number);
        ToWire({"Chat", "c"}, *request.add_read()->mutable_document());
        ToWire({"Chat", "c"}, *request.add_writes()->mutable_document());
        request.mutable_writes(0)->set_fields(line);
        return client.Get(Calls::Commit, request).outdated_size() == 0;
    };
    EXPECT_TRUE(speak(R"({"1":"ann"})"));
    EXPECT_TRUE(speak(R"({"2":"bob"})"));
    for (int attempt = 0; attempt < Many; ++attempt)
        ASSERT_FALSE(speak(R"({"2":"eve"})"))
            << "the field exists, and rejected messages don't count against the limit";
    EXPECT_EQ(Finish(Join(address)->Get({"Chat", "c"})).data, (Document{{"1", "ann"}, {"2", "bob"}}));
}

// The data of enough accounts would fill the disk, however little each may store.
TEST_F(AttackTest, NewAccountsAreLimitedByAddress)
{
    settings.newAccountsPerDay = 2;
    RestartHost();
    const auto game = Join(address);
    const auto signIn = [&](const char* secret) {
        const auto user = std::make_shared<std::string>();
        game->SetSession({});
        Finish(game->UseAccounts([=](AccountRegister& accounts) {
            *user = accounts.SignIn({CredentialKind::Guest, secret}).value().userId;
        }));
        return *user;
    };
    const std::string ann = signIn("ann");
    signIn("bob");
    for (int attempt = 0; attempt < 2; ++attempt) // the refused first attempt created no account
        EXPECT_THROW(signIn("eve"), AccountLimitReached);
    EXPECT_EQ(signIn("ann"), ann);

    settings.signInsPerSecond = 0; // no limits, as behind a load balancer that hides the client addresses
    RestartHost();
    for (const char* secret : {"eve", "mallory", "trudy"})
        EXPECT_NE(signIn(secret), "");
}

// Clients give up only when the service doesn't answer.
TEST_F(AttackTest, RateLimitedClientRetriesUntilDone)
{
    settings.callsPerSecond = 20;
    settings.callBurst = 1;
    settings.signInsPerSecond = 0.015; // unauthenticated clients can make a call every seven seconds
    settings.signInBurst = 1;
    RestartHost();
    const auto ann = Join(address);
    ann->SetSession(SignIn());
    RawClient stranger(address);
    wire::ChallengeAnswer challenge;
    while (stranger.Ask(Calls::Challenge, {}, challenge) != wire::Answer::BUSY)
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

TEST_F(AttackTest, RejectsExpensiveKeyExchange)
{
    EXPECT_NO_THROW(MisbehavingClient(address.port, nullptr, "P-521:P-256"));
    EXPECT_THROW(MisbehavingClient(address.port, nullptr, "P-521"), boost::system::system_error);
}

TEST_F(AttackTest, ManyKeyUpdatesCloseConnection)
{
    const auto ask = [&](int changes) {
        MisbehavingClient client(address.port);
        client.UpdateKeys(changes);
        client.Write("GET / HTTP/1.1\r\n\r\n");
        return client.ReadDecrypted();
    };
    EXPECT_EQ(ask(100), "");
    EXPECT_NE(ask(5), "") << "a few key updates are allowed";
}

// A TLS ClientHello without its record header.
std::string MakeHello()
{
    const Owned<SSL_CTX, SSL_CTX_free> tls(SSL_CTX_new(TLS_client_method()));
    const Owned<SSL, SSL_free> game(SSL_new(tls.get()));
    BIO* said = BIO_new(BIO_s_mem());
    SSL_set_bio(game.get(), BIO_new(BIO_s_mem()), said);
    SSL_connect(game.get());
    char* data = nullptr;
    const auto size = static_cast<size_t>(BIO_get_mem_data(said, &data));
    return {data + SSL3_RT_HEADER_LENGTH, size - SSL3_RT_HEADER_LENGTH};
}

// Sends a ClientHello in records of so many bytes, all at once.
bool AnswersClientHello(uint16_t port, size_t recordBytes, std::string before = {})
{
    const std::string hello = MakeHello();
    for (size_t at = 0; at < hello.size(); at += recordBytes) {
        const std::string piece = hello.substr(at, recordBytes);
        before += std::string("\x16\x03\x01\0", 4) + static_cast<char>(piece.size()) + piece;
    }
    boost::asio::io_context loop;
    boost::asio::ip::tcp::socket socket(loop);
    socket.connect({boost::asio::ip::address_v4::loopback(), port});
    boost::asio::write(socket, boost::asio::buffer(before));
    char answer = 0;
    boost::system::error_code end;
    return socket.read_some(boost::asio::buffer(&answer, 1), end) == 1 && answer == SSL3_RT_HANDSHAKE;
}

TEST_F(AttackTest, HeavilyFragmentedClientHelloIsRejected)
{
    EXPECT_TRUE(AnswersClientHello(address.port, 100));
    EXPECT_FALSE(AnswersClientHello(address.port, 1));
}

// TLS allocates the announced length before the data arrives.
TEST_F(AttackTest, ClientHelloCountsWithAnnouncedLength)
{
    const WebServer server({.certificate = settings.certificate,
                            .key = settings.key,
                            .listenAt = settings.listenAt,
                            .connectionLimits = {.maxMessageBytes = 100'000},
                            .requestTimeout = std::chrono::hours(1)},
                           [](const PageRequest&) { return PageResponse(); });
    boost::asio::io_context loop;
    boost::asio::ip::tcp::socket socket(loop);
    socket.connect({boost::asio::ip::address_v4::loopback(), server.GetPort()});
    boost::asio::write(socket, boost::asio::buffer(std::string("\x16\x03\x01\0\x04\x01\x01\xff\xff", 9)));
    char answer = 0;
    boost::system::error_code end;
    EXPECT_EQ(socket.read_some(boost::asio::buffer(&answer, 1), end), 0) << "the connection stayed open";
}

TEST_F(AttackTest, ProxyHeaderMayArriveWithClientHello)
{
    settings.isBehindBalancer = true;
    RestartHost();
    EXPECT_TRUE(AnswersClientHello(address.port, 100, "PROXY TCP4 192.168.1.20 10.0.0.1 51234 7373\r\n"));
    EXPECT_FALSE(AnswersClientHello(address.port, 100));
}

// Earlier versions call over HTTP/2, and show the message to the player.
TEST_F(AttackTest, LegacyClientIsToldThatItIsTooOld)
{
    MisbehavingClient client(address.port, "\x02h2");
    const std::string nothing(9, '\0');
    client.Write("PRI * HTTP/2.0\r\n\r\nSM\r\n\r\n" + std::string("\0\0\0\4\0\0\0\0\0", 9) +
                 std::string("\0\0\2\1\4\0\0\0\1\x82\x87", 11));
    EXPECT_NE(client.ReadDecrypted().find("this game is too old for the world"), std::string::npos);
}

} // namespace
} // namespace lantern
