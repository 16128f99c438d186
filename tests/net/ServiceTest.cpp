// A world behind a service: authentication, certificates, repeated calls, and lost connections.
#include "engine/device/Clock.h"
#include "engine/device/Log.h"
#include "engine/device/Owned.h"
#include "engine/device/Paths.h"
#include "engine/documents/WorldBackups.h"
#include "engine/web/WebRequest.h"
#include "net/Certificates.h"
#include "net/KeyProof.h"
#include "ServiceFixture.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <cstdlib>
#include <ctime>
#include <fmt/format.h>
#include <future>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <set>

namespace lantern {
namespace {

TEST_F(ServiceTest, CertificateMustMatchAddress)
{
    const DocumentReference document{"User", "u"};
    EXPECT_FALSE(Finish(Join(address)->Get(document)).exists);

    WorldAddress foreign = address; // another certificate
    foreign.fingerprint[0] = foreign.fingerprint[0] == '0' ? '1' : '0';
    EXPECT_THROW(Finish(Join(foreign)->Get(document)), UntrustedWorld);
    WorldAddress ordinary = address; // expects a certificate of a known authority
    ordinary.fingerprint.clear();
    EXPECT_THROW(Finish(Join(ordinary)->Get(document)), UntrustedWorld);
    host.reset();
    try {
        Finish(Join(address, std::chrono::seconds(1))->Merge(document, {{"A", 1}}));
        ADD_FAILURE() << "no server is running";
    } catch (const UntrustedWorld&) {
        ADD_FAILURE() << "an unreachable server isn't an untrusted one";
    } catch (const ConnectionLost&) {
    }
}

TEST_F(ServiceTest, ConcurrentStartsShareOneCertificate)
{
    const std::filesystem::path place = folder.path / "new";
    const auto isPair = [&] {
        return KeyMatchesCertificate(
            {ReadFile(place / SelfSignedCertificateFile).value(), ReadFile(place / SelfSignedKeyFile).value()});
    };
    const auto startMany = [&] {
        std::vector<std::future<std::string>> starts;
        for (int i = 0; i < 30; ++i)
            starts.push_back(std::async(std::launch::async, [&] { return EnsureSelfSignedCertificate(place); }));
        std::set<std::string> fingerprints;
        for (auto& start : starts)
            fingerprints.insert(start.get());
        EXPECT_EQ(fingerprints.size(), 1u);
        EXPECT_TRUE(isPair());
        return *fingerprints.begin();
    };
    const std::string first = startMany();
    EXPECT_EQ(startMany(), first);
    for (const char* lost : {SelfSignedKeyFile, SelfSignedCertificateFile}) {
        std::filesystem::remove(place / lost);
        startMany();
    }

    ReplaceFile(settings.key, *ReadFile(place / SelfSignedKeyFile));
    host.reset();
    EXPECT_THROW(Open(), StoreError) << "the key doesn't match the certificate";

    const std::filesystem::path home = folder.path / "home";
    std::filesystem::create_directory(home);
    PrepareCertificateCopy(place)(home);
    EXPECT_EQ(EnsureSelfSignedCertificate(home), EnsureSelfSignedCertificate(place));
    std::filesystem::remove(home / SelfSignedCertificateFile);
    const std::string other = EnsureSelfSignedCertificate(home);
    EXPECT_THROW(PrepareCertificateCopy(place)(home), StoreError) << "the target has a certificate of its own";
    EXPECT_EQ(EnsureSelfSignedCertificate(home), other);
}

TEST_F(ServiceTest, SelfSignedCertificateFailsChainVerification)
{
    const std::string certificate = *ReadFile(settings.certificate);
    EXPECT_THROW(VerifyCertificateChain(certificate, "play.example.org"), UntrustedWorld);
    EXPECT_FALSE(CertificateMatchesHost(certificate, "play.example.org"));
    EXPECT_THROW(VerifyCertificateChain("no certificate", "play.example.org"), StoreError);
}

// A certificate for this machine, valid between two hours, counted from now.
CertificatePair MakeOrdinaryCertificate(int firstHour, int lastHour)
{
    const CertificatePair own = MakeSelfSignedCertificate();
    const Owned<BIO, BIO_free> text(BIO_new_mem_buf(own.certificate.data(), -1));
    const Owned<BIO, BIO_free> keyText(BIO_new_mem_buf(own.key.data(), -1));
    const Owned<X509, X509_free> certificate(PEM_read_bio_X509(text.get(), nullptr, nullptr, nullptr));
    const Owned<EVP_PKEY, EVP_PKEY_free> key(PEM_read_bio_PrivateKey(keyText.get(), nullptr, nullptr, nullptr));
    const Owned<X509_EXTENSION, X509_EXTENSION_free> host(
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1"));
    X509_add_ext(certificate.get(), host.get(), -1);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 3600L * firstHour);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600L * lastHour);
    X509_sign(certificate.get(), key.get(), EVP_sha256());
    const Owned<BIO, BIO_free> signedText(BIO_new(BIO_s_mem()));
    PEM_write_bio_X509(signedText.get(), certificate.get());
    char* data = nullptr;
    const auto size = static_cast<size_t>(BIO_get_mem_data(signedText.get(), &data));
    return {std::string(data, size), own.key};
}

TEST_F(ServiceTest, ExpiredCertificateHasItsOwnError)
{
    setenv("SSL_CERT_FILE", settings.certificate.c_str(), 1); // trusts this certificate
    const auto serve = [&](const CertificatePair& pair) {
        host.reset();
        ReplaceFile(settings.key, pair.key);
        ReplaceFile(settings.certificate, pair.certificate);
        Open();
        return Finish(Join({address.host, address.port})->Get({"User", "u"})).exists;
    };
    const CertificatePair valid = MakeOrdinaryCertificate(-2, 2);
    EXPECT_FALSE(serve(valid));
    try {
        VerifyCertificateChain(valid.certificate, "127.0.0.2");
        ADD_FAILURE() << "the certificate is for another host name";
    } catch (const CertificateExpired&) {
        ADD_FAILURE() << "a renewed certificate would have the same problem";
    } catch (const UntrustedWorld&) {
    }
    EXPECT_THROW(serve(MakeOrdinaryCertificate(-2, -1)), CertificateExpired);
    EXPECT_THROW(serve(MakeOrdinaryCertificate(1, 2)), CertificateExpired) << "not valid yet";
    unsetenv("SSL_CERT_FILE");
}

TEST_F(ServiceTest, RenewedCertificateIsUsedOnceItsKeyMatches)
{
    const auto connect = [&] { EXPECT_FALSE(Finish(Join(address)->Get({"User", "u"})).exists); };
    {
        const Owned<EVP_PKEY, EVP_PKEY_free> other(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"));
        const Owned<BIO, BIO_free> file(BIO_new_file(settings.key.c_str(), "w"));
        PEM_write_bio_PrivateKey(file.get(), other.get(), nullptr, nullptr, 0, nullptr, nullptr);
    }
    connect(); // OpenSSL accepts a certificate with a key of another type

    const CertificatePair renewed = MakeSelfSignedCertificate();
    ReplaceFile(settings.key, renewed.key);
    connect();
    ReplaceFile(settings.certificate, renewed.certificate);
    address.fingerprint = GetFingerprint(renewed.certificate);
    connect();
}

TEST_F(ServiceTest, RepeatedCommitIsAppliedOnce)
{
    RawClient ann(address, SignIn());
    wire::CommitRequest request;
    request.set_game("game");
    const auto commit = [&](int64_t number, int64_t version, const char* fields) {
        request.set_number(number);
        request.clear_read();
        request.clear_writes();
        ToWire({"User", "u"}, *request.add_read()->mutable_document());
        if (version) {
            request.mutable_read(0)->mutable_version()->set_document(1);
            request.mutable_read(0)->mutable_version()->set_change(version);
        }
        ToWire({"User", "u"}, *request.add_writes()->mutable_document());
        request.mutable_writes(0)->set_fields(fields);
        return ann.Get(Calls::Commit, request);
    };
    EXPECT_EQ(commit(1, 0, R"({"Count":1})").written_size(), 1);
    const wire::CommitAnswer again = commit(1, 0, R"({"Count":1})");
    EXPECT_EQ(again.outdated_size(), 0) << "a repeated request that was already written";
    EXPECT_EQ(again.written_size(), 0);

    EXPECT_EQ(commit(2, 0, R"({"Count":2})").outdated_size(), 1);
    EXPECT_EQ(commit(2, 0, R"({"Count":2})").outdated_size(), 1) << "nothing was written, so nothing has been counted";
    EXPECT_EQ(commit(2, 1, R"({"Count":2})").written_size(), 1);
    EXPECT_EQ(Finish(Join(address)->Get({"User", "u"})).data, (Document{{"Count", 2}}));
}

// Two clients count in one document while the service restarts.
TEST_F(ServiceTest, RestartNeitherLosesNorRepeatsWrites)
{
    const auto ann = Join(address), bob = Join(address);
    const DocumentReference document{"User", "u"};
    const auto count = [=](DocumentTransaction& documents) {
        documents.Merge(document, {{"Count", documents.Get(document).data.Get<int64_t>("Count", 0) + 1}});
    };
    constexpr int Rounds = 3, Each = 20;
    Finish(ann->Get(document)); // the address is known to be right
    Finish(bob->Get(document));
    for (int round = 0; round < Rounds; ++round) {
        std::vector<Task<>> tasks;
        for (int i = 0; i < Each; ++i)
            for (const auto& game : {ann.get(), bob.get()})
                tasks.push_back(game->Transact(count));
        host.reset();
        Open();
        for (Task<>& task : tasks)
            Finish(std::move(task));
    }
    EXPECT_TRUE(ann->IsReachable());
    EXPECT_EQ(Finish(ann->Get(document)).data.Get<int64_t>("Count", 0), 2 * Rounds * Each);
}

class MeasuringRules : public OpenRules
{
public:
    Refusal CheckSize(const DocumentReference&, size_t bytes) const override
    {
        sent = bytes;
        return {};
    }
    mutable std::atomic<size_t> sent = 0; // in the last write
};

// An advanced player takes 60,000 bytes: 15 seconds at 32 kbit/s.
TEST_F(ServiceTest, OnlyChangesOfLargeDocumentsAreSent)
{
    const auto rules = std::make_shared<MeasuringRules>();
    settings.world.rules = rules;
    const auto reopen = [&] {
        host.reset();
        Open();
    };
    reopen();
    const DocumentReference document{"User", "u"};
    Document user{{"Text", std::string(2000, 'x')}};
    Finish(Join(address)->Merge(document, user));
    EXPECT_GT(rules->sent, 2000u);

    const auto ann = Join(address);
    Finish(ann->Get(document));
    for (const char* step : {"after loading", "after a save", "after a reconnect"}) {
        Finish(ann->Merge(document, user.Set("Step", step)));
        EXPECT_LT(rules->sent, 100u) << step;
        if (step == std::string_view("after a save"))
            reopen();
    }
    EXPECT_EQ(Finish(Join(address)->Get(document)).data, user);
}

TEST_F(ServiceTest, ValueThatAnotherClientChangedIsRestored)
{
    const auto ann = Join(address), bob = Join(address);
    const DocumentReference document{"User", "u"};
    Finish(ann->Merge(document, {{"Count", 1}, {"Text", std::string(2000, 'x')}}));
    for (const std::vector<std::string>& fields : {std::vector<std::string>{}, {"Text"}}) {
        Finish(bob->Merge(document, {{"Count", 2}}));
        Finish(ann->Transact([=](DocumentTransaction& documents) {
            documents.Get(document, fields);
            documents.Merge(document, {{"Count", 1}});
        }));
        EXPECT_EQ(Finish(bob->Get(document)).data.Get<int64_t>("Count", 0), 1);
    }
}

// Clients that were connected before the restore have newer data than the world.
TEST_F(ServiceTest, ClientMustReloadAfterRestore)
{
    const DocumentReference document{"User", "u"};
    const WorldBackups backups(settings.worldFile);
    const auto ann = Join(address), bob = Join(address);
    const std::string session = SignIn(*ann, "ann");
    Finish(ann->Merge(document, {{"Day", 1}}));
    const WorldBackups::Backup backup = backups.Make();
    Finish(ann->Merge(document, {{"Day", 2}}));
    RestoreBackup(backup); // loses no more than a crash, which the client saves again
    Finish(ann->Merge(document, {{"Day", 3}}));

    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::hours(1));
    SignIn(*bob, "bob");
    Finish(bob->Merge({"User", "b"}, {{"Day", 4}}));
    Finish(ann->Merge(document, {{"Day", 4}}));
    host.reset();
    Open();
    Finish(ann->Merge(document, {{"Day", 5}})); // this was only a restart
    RestoreBackup(backup);
    std::vector<Task<>> waiting; // none of them may slip in behind the first
    for (int i = 0; i < 3; ++i)
        waiting.push_back(ann->Merge(document, {{"Day", 6}}));
    for (Task<>& task : waiting)
        EXPECT_THROW(Finish(std::move(task)), WorldRolledBack);
    EXPECT_THROW(Finish(ann->Get(document)), WorldRolledBack);
    EXPECT_THROW(Finish(bob->Get(document)), WorldRolledBack) << "the rollback is reported, not the missing session";

    ann->SetSession({});
    EXPECT_EQ(Finish(ann->Get(document)).data, (Document{{"Day", 1}}));
    ann->SetSession(session);
    Finish(ann->Merge(document, {{"Day", 7}}));
    EXPECT_EQ(Finish(ann->Get(document)).data, (Document{{"Day", 7}}));
}

// Otherwise the player might go on for minutes until the next save.
TEST_F(ServiceTest, SubscriberLearnsOfRestore)
{
    const auto ann = Join(address);
    SignIn(*ann, "ann");
    const WorldBackups backups(settings.worldFile);
    const WorldBackups::Backup backup = backups.Make();
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::hours(1));
    Finish(ann->Merge({"User", "u"}, {{"Day", 1}}));
    const auto listener = ann->Listen({"Chat", "c"}, [](const DocumentSnapshot&) {});
    RestoreBackup(backup);
    EXPECT_TRUE(RunFramesUntil([&] { return ann->IsRolledBack(); }));

    ann->SetSession({});
    EXPECT_FALSE(Finish(ann->Get({"User", "u"})).exists);
    EXPECT_TRUE(RunFramesUntil([&] { return !ann->IsRolledBack(); }));
}

// Calls until the service has answered once: on a busy machine a short timeout may expire before.
void Reach(DocumentStore& game)
{
    while (true)
        try {
            Finish(game.Get({"User", "u"}));
            return;
        } catch (const ConnectionLost&) { // a busy machine is slow, not wrong
        }
}

TEST_F(ServiceTest, ReachabilityRecoversWithoutCalls)
{
    const auto ann = Join(address, std::chrono::seconds(1));
    Reach(*ann);
    host.reset();
    EXPECT_THROW(Finish(ann->Get({"User", "u"})), ConnectionLost);
    EXPECT_FALSE(ann->IsReachable());
    Open();
    EXPECT_TRUE(RunFramesUntil([&] { return ann->IsReachable(); }));
}

// The caller can repeat a read. A transaction that reads before it writes would be lost halfway.
TEST_F(ServiceTest, TransactionOutlastsOutageButReadTimesOut)
{
    const auto ann = Join(address, std::chrono::seconds(1)), bob = Join(address, std::chrono::seconds(1));
    Reach(*ann);
    Reach(*bob);
    host.reset();
    Task<> step = ann->Transact([](DocumentTransaction& documents) {
        documents.Merge({"User", "u"}, {{"Friends", documents.Get({"User", "b"}).exists ? 1 : 0}});
    });
    EXPECT_THROW(Finish(bob->Get({"User", "u"})), ConnectionLost);
    EXPECT_FALSE(step.IsDone());
    Open();
    Finish(std::move(step));
    EXPECT_EQ(Finish(bob->Get({"User", "u"})).data, (Document{{"Friends", 0}}));
}

TEST_F(ServiceTest, SubscriptionsContinueAfterRestart)
{
    const auto ann = Join(address), bob = Join(address);
    Document received;
    const auto listener = ann->Listen({"Chat", "c"}, [&](const DocumentSnapshot& chat) { received = chat.data; });
    Finish(bob->Merge({"Chat", "c"}, {{"1", "hello"}, {"2", Document{{"old", true}}}}));
    ASSERT_TRUE(RunFramesUntil([&] { return received.Size() == 2; }));
    host.reset();
    Open();
    Finish(bob->Merge({"Chat", "c"}, {{"1", DeleteField}, {"2", Document{{"old", DeleteField}, {"new", 1}}}}));
    EXPECT_TRUE(RunFramesUntil([&] { return received == Document{{"2", Document{{"new", 1}}}}; }));
}

// The channel is readable while the guild's document has "Open", the field "Secret" never.
class ChannelRules : public OpenRules
{
    Refusal CheckRead(const AccessContext& context, const DocumentReference& document, Document& content) const override
    {
        content.Erase("Secret");
        const bool isOpen = document.collection != "Chat" || context.documents.Get({"Guild", "g"}).data.Has("Open");
        return isOpen ? Refusal() : "only members can read this";
    }
};

TEST_F(ServiceTest, UpdatesFollowCurrentAccessRules)
{
    settings.world.rules = std::make_shared<ChannelRules>();
    host.reset();
    Open();
    const auto ann = Join(address), bob = Join(address);
    const DocumentReference chat{"Chat", "c"}, guild{"Guild", "g"};
    std::vector<Document> received;
    const auto listener = ann->Listen(chat, [&](const DocumentSnapshot& state) { received.push_back(state.data); });
    Document guildReceived;
    const auto other = bob->Listen(guild, [&](const DocumentSnapshot& state) { guildReceived = state.data; });
    Finish(bob->Merge(guild, {{"Open", true}}));
    ASSERT_TRUE(RunFramesUntil([&] { return received.size() == 1; }));
    Finish(bob->Merge(chat, {{"1", "hello"}, {"Secret", 1}}));
    ASSERT_TRUE(RunFramesUntil([&] { return received.size() == 2; }));
    EXPECT_EQ(received.back(), (Document{{"1", "hello"}}));

    Finish(bob->Merge(guild, {{"Open", DeleteField}}));
    Finish(bob->Merge(chat, {{"2", "he has left"}}));
    Finish(bob->Merge(guild, {{"Name", "g"}}));
    ASSERT_TRUE(RunFramesUntil([&] { return guildReceived.Has("Name"); })); // so all earlier updates were sent
    Finish(bob->Merge(guild, {{"Open", true}}));
    ASSERT_TRUE(RunFramesUntil([&] { return received.size() == 3; }));
    EXPECT_EQ(received.back().Size(), 2u) << "a client that reconnects gets the missed changes at once";
}

TEST_F(ServiceTest, SubscriptionToOverlongNameIsDenied)
{
    wire::Document endless;
    ToWire({"Chat", std::string(100'000, 'x')}, endless);
    wire::Nothing nothing;
    EXPECT_EQ(RawClient(address, SignIn()).Ask(Calls::Watch, endless, nothing), wire::Answer::REFUSED);
}

TEST_F(ServiceTest, InvalidCallsAreRefusedWithReason)
{
    const auto write = [](const std::string& fields) {
        wire::CommitRequest request;
        ToWire({"User", "u"}, *request.add_writes()->mutable_document());
        request.mutable_writes(0)->set_fields(fields);
        return request;
    };
    wire::CommitAnswer answer;
    for (const uint32_t protocol : {0, WireProtocol - 1, WireProtocol + 1}) {
        wire::Handshake handshake = MakeHandshake();
        handshake.set_protocol(protocol);
        EXPECT_EQ(RawClient(address, handshake).Ask(Calls::Commit, write("{}"), answer), wire::Answer::OTHER_VERSION);
    }
    EXPECT_EQ(RawClient(address).Ask(Calls::Commit, write("{}"), answer), wire::Answer::OK);
    EXPECT_EQ(RawClient(address).Ask(Calls::Commit, write("{\"A\":"), answer), wire::Answer::UNREADABLE);
    EXPECT_EQ(RawClient(address).Ask(Calls::Commit, write("[]"), answer), wire::Answer::UNREADABLE);
    for (const auto& [session, most] :
         {std::pair(std::string(), settings.maxUnauthenticatedMessageBytes), {SignIn(), MaxRequestBytes}}) {
        RawClient client(address, session);
        const auto fill = [&](size_t size) {
            wire::CommitRequest request = write("{\"A\":\"" + std::string(size, 'a') + "\"}");
            request.mutable_writes(0)->mutable_document()->set_id("large");
            return request;
        };
        EXPECT_EQ(client.Ask(Calls::Commit, fill(most - 100), answer), wire::Answer::OK);
        EXPECT_EQ(client.Ask(Calls::Commit.kind, fill(most).SerializeAsString()).status,
                  WorldConnection::Reply::Disconnected);
    }

    wire::CommitRequest endless; // would block all other writers
    for (int i = 0; i <= MaxNamesPerCall; ++i)
        ToWire({"User", std::to_string(i)}, *endless.add_read()->mutable_document());
    EXPECT_EQ(RawClient(address).Ask(Calls::Commit, endless, answer), wire::Answer::REFUSED);

    wire::CommitRequest wordy = write("{}"); // its id is stored as long as the session
    wordy.set_game(std::string(100'000, 'x'));
    wordy.set_number(1);
    EXPECT_EQ(RawClient(address, SignIn()).Ask(Calls::Commit, wordy, answer), wire::Answer::REFUSED);

    const auto game = Join(address);
    EXPECT_THROW(Finish(game->Merge({"User", "u"}, {{"A", std::string(MaxRequestBytes, 'a')}})), StoreError);
    EXPECT_EQ(Finish(game->Get({"User", "u"})).data, Document());
}

// Compressed data may expand to a thousand times its size.
TEST_F(ServiceTest, DeclinesMessageCompression)
{
    namespace asio = boost::asio;
    namespace beast = boost::beast;
    asio::io_context loop;
    asio::ssl::context tls(asio::ssl::context::tls_client);
    beast::websocket::stream<beast::ssl_stream<asio::ip::tcp::socket>> stream(loop, tls);
    beast::websocket::permessage_deflate packing;
    packing.client_enable = true;
    stream.set_option(packing);
    beast::get_lowest_layer(stream).connect({asio::ip::address_v4::loopback(), address.port});
    stream.next_layer().handshake(asio::ssl::stream_base::client);
    beast::websocket::response_type response;
    stream.handshake(response, "localhost", "/world");
    EXPECT_EQ(response[beast::http::field::sec_websocket_extensions], "");
}

TEST_F(ServiceTest, CreationHooksDontCountAgainstRateLimit)
{
    settings.callsPerSecond = 0.01;
    settings.callBurst = 200; // as much work as in a second
    settings.world.onDocumentCreated = [](DocumentTransaction&, const DocumentReference&) {
        for (const auto begin = std::clock(); std::clock() - begin < 2 * CLOCKS_PER_SEC;) {
        }
    };
    host.reset();
    Open();
    RawClient ann(address, SignIn());
    for (int number = 1; number <= 2; ++number) {
        wire::CommitRequest request;
        request.set_number(number);
        ToWire({"User", "u"}, *request.add_writes()->mutable_document());
        request.mutable_writes(0)->set_fields(fmt::format(R"({{"Count":{}}})", number));
        EXPECT_EQ(ann.Ask(Calls::Commit.kind, request.SerializeAsString()).GetProblem(), "");
    }
}

// The local platform accepts any token, so a service must not accept that platform's tokens.
TEST_F(ServiceTest, PlatformAccountsNeedTheirKey)
{
    const auto signIn = [&](const std::string& token, CredentialKind kind = CredentialKind::Platform) {
        return RawClient(address).Get(Calls::SignIn, ToWire(Credential{kind, token})).user_id();
    };
    const auto getChallenge = [&] { return RawClient(address).Get(Calls::Challenge).challenge(); };
    const std::string proof = MakeKeyProof("secret", getChallenge(), address.fingerprint);
    const std::string user = signIn(proof);
    EXPECT_NE(user, "");
    EXPECT_EQ(signIn(proof, CredentialKind(77)), "");
    EXPECT_EQ(signIn(proof), "") << "a proof counts once";
    EXPECT_EQ(signIn(MakeKeyProof("secret", getChallenge(), address.fingerprint)), user);
    EXPECT_EQ(signIn(MakeKeyProof("secret", getChallenge(), "evil.example")), "") << "signed for another world";
    EXPECT_EQ(signIn(MakeKeyProof("secret", "challenge", address.fingerprint)), "");
    EXPECT_EQ(signIn("secret"), "");
}

std::string FetchPage(uint16_t port, const std::string& page)
{
    return RequestWebBlocking({.url = fmt::format("http://127.0.0.1:{}/{}", port, page)}).body;
}

TEST_F(ServiceTest, ServesHealthAndMetrics)
{
    settings.monitorPort = 0;
    host.reset();
    Open();
    const auto game = Join(address);
    Finish(game->Get({"User", "u"}));
    EXPECT_EQ(FetchPage(host->GetMonitorPort(), "health"), "ok\n");
    const std::string metrics = FetchPage(host->GetMonitorPort(), "metrics");
    EXPECT_NE(metrics.find("\nlanternroad_players_connected 0\n"), std::string::npos) << metrics;
    EXPECT_NE(metrics.find("lanternroad_call_seconds_count{call=\"Get\"} 1\n"), std::string::npos) << metrics;
    EXPECT_NE(metrics.find("lanternroad_calls_total{call=\"Get\",outcome=\"ok\"} 1\n"), std::string::npos) << metrics;
}

TEST_F(ServiceTest, FailedMaintenanceIsRetried)
{
    host.reset();
    std::atomic<int> attempts = 0;
    settings.world.maintenance = {[&](DocumentReader&, UtcTime) {
        if (++attempts <= 3)
            throw StoreError("the disk is full");
        return MaintenanceSteps();
    }};
    SetLogSink([](const std::string&) {});
    const UtcTime begin = Clock::Get().GetUtcNow();
    {
        DatabaseWorld world(settings.worldFile, settings.world);
        for (int look = 1; look <= 4; ++look) { // tried again a minute later
            EXPECT_EQ(world.GetLastMaintenance(), look == 1 ? UtcTime() : begin);
            Clock::Get().SetUtcNow(begin + std::chrono::minutes(look - 1));
            ASSERT_TRUE(RunFramesUntil([&] {
                world.Maintain();
                return attempts == look;
            }));
        }
        EXPECT_TRUE(RunFramesUntil([&] {
            world.Maintain();
            return world.GetLastMaintenance() == begin + std::chrono::minutes(3);
        }));
    }
    Clock::Get().SetUtcNow(begin);
    SetLogSink(nullptr);
}

TEST_F(ServiceTest, InternalErrorIsLoggedWithCallAndPlayer)
{
    host.reset();
    settings.getWebPage = [](const std::string&, uint16_t) -> std::string { throw StoreError("no such table"); };
    Open();
    std::string log;
    SetLogSink([&](const std::string& line) { log += line; });
    RawClient client(address);
    const std::string user = client.Get(Calls::SignIn, ToWire(Credential{CredentialKind::Guest, "ann"})).user_id();
    EXPECT_EQ(client.Ask(Calls::GetWebPage.kind, {}).answer.content(), "internal error");
    host.reset();
    SetLogSink(nullptr);
    EXPECT_EQ(log, fmt::format("GetWebPage failed: no such table (player {})", user));
}

TEST_F(ServiceTest, PortErrorNamesItsOption)
{
    const auto fail = [&]() -> std::string {
        try {
            const WorldHost another(settings);
        } catch (const StoreError& error) {
            return error.what();
        }
        return "";
    };
    EXPECT_EQ(fail(), fmt::format("Port {} is already in use; choose another one with --port.", settings.port));
    settings.monitorPort = std::exchange(settings.port, 0);
    EXPECT_EQ(fail(),
              fmt::format("Port {} is already in use; choose another one with --monitor.", *settings.monitorPort));
    settings.listenAt = "192.0.2.1"; // an address that no machine has
    EXPECT_EQ(fail(), "Can't listen on port 0 of 192.0.2.1: Cannot assign requested address");
}

TEST_F(ServiceTest, GetAllMakesOneCall)
{
    settings.monitorPort = 0;
    host.reset();
    Open();
    const auto game = Join(address);
    const std::vector<DocumentReference> names{{"User", "a"}, {"User", "b"}, {"User1", "a"}};
    Finish(game->Merge(names[0], {{"A", 1}, {"B", 1}}));
    Finish(game->Merge(names[2], {{"A", 2}}));
    Document read;
    Finish(game->Transact([&](DocumentTransaction& documents) {
        const auto found = documents.GetAll(names, {"A"});
        read = {{"0", found.at(0).data}, {"1", found.at(1).exists}, {"2", found.at(2).data}};
    }));
    EXPECT_EQ(read, (Document{{"0", Document{{"A", 1}}}, {"1", false}, {"2", Document{{"A", 2}}}}));
    const std::string metrics = FetchPage(host->GetMonitorPort(), "metrics");
    EXPECT_NE(metrics.find("lanternroad_call_seconds_count{call=\"GetAll\"} 1\n"), std::string::npos) << metrics;
    EXPECT_EQ(metrics.find("call=\"Get\""), std::string::npos) << metrics;
}

} // namespace
} // namespace lantern
