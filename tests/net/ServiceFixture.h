// A service for each test, with regular clients and one that sends arbitrary calls.
#pragma once

#include "../core/FreePort.h"
#include "../documents/TestStore.h"
#include "engine/documents/WorldBackups.h"
#include "net/Wire.h"
#include "net/WorldConnection.h"

#include <future>
#include <utility>

namespace lantern {

// Sends arbitrary calls, as a modified client could, and waits for each answer.
class RawClient
{
public:
    explicit RawClient(const WorldAddress& address, const std::string& session = {})
        : RawClient(address, MakeHandshake(session))
    {
    }
    RawClient(const WorldAddress& address, wire::Handshake handshake)
        : m_connection(m_thread,
                       {.address = address, .handshake = std::move(handshake), .answerTimeout = AnswerTimeout})
    {
    }

    WorldConnection::Reply Ask(uint32_t kind, std::string request)
    {
        const auto answer = std::make_shared<std::promise<WorldConnection::Reply>>();
        m_connection.Send(kind, std::move(request),
                          [answer](WorldConnection::Reply reply) { answer->set_value(std::move(reply)); });
        return answer->get_future().get();
    }
    template <class Request, class Answer>
    wire::Answer::Outcome Ask(const Call<Request, Answer>& call, const Request& request, Answer& answer)
    {
        const WorldConnection::Reply reply = Ask(call.kind, request.SerializeAsString());
        EXPECT_EQ(reply.status, WorldConnection::Reply::Answered) << call.name << ": " << reply.GetProblem();
        if (reply.IsFine())
            EXPECT_TRUE(answer.ParseFromString(reply.answer.content()));
        return reply.answer.outcome();
    }
    // The answer to a call that must succeed.
    template <class Request, class Answer>
    Answer Get(const Call<Request, Answer>& call, const Request& request = {})
    {
        Answer answer;
        EXPECT_EQ(Ask(call, request, answer), wire::Answer::OK) << call.name;
        return answer;
    }

private:
    static constexpr std::chrono::minutes AnswerTimeout{10};
    ConnectionThread m_thread;
    WorldConnection m_connection;
};

class ServiceTest : public testing::Test
{
protected:
    ServiceTest()
    {
        settings.worldFile = folder.path / "world.db";
        settings.world = {.indexes = {{"Name", "Name"}}, .rules = std::make_shared<OpenRules>()};
        settings.listenAt = "127.0.0.1";
        settings.certificate = folder.path / SelfSignedCertificateFile;
        settings.key = folder.path / SelfSignedKeyFile;
        settings.workers = 2;
        settings.callsPerSecond = 0; // on a slow machine every call is much work
        static const uint16_t port = FindFreePort();
        settings.port = address.port = port;
        address.fingerprint = EnsureSelfSignedCertificate(folder.path);
        Open();
    }
    void Open() { host = std::make_unique<WorldHost>(settings); }

    static std::unique_ptr<DocumentStore> Join(const WorldAddress& where,
                                               std::chrono::seconds timeout = std::chrono::minutes(10))
    {
        return std::make_unique<DocumentStore>(
            [=](BackendStatus& status) { return OpenRemoteWorld(where, status, timeout); });
    }

    std::string SignIn()
    {
        return RawClient(address).Get(Calls::SignIn, ToWire(Credential{CredentialKind::Guest, "ann"})).token();
    }

    // Signs the client in, and uses this account from here on.
    static std::string SignIn(DocumentStore& game, const std::string& name)
    {
        const auto token = std::make_shared<std::string>();
        Finish(game.UseAccounts(
            [=](AccountRegister& accounts) { *token = accounts.SignIn({CredentialKind::Guest, name})->token; }));
        game.SetSession(*token);
        return *token;
    }

    void RestoreBackup(const WorldBackups::Backup& backup)
    {
        host.reset();
        WorldBackups(settings.worldFile).Restore(backup.file);
        Open();
    }

    const TestFolder folder;
    ServiceSettings settings;
    WorldAddress address{"127.0.0.1"};
    std::unique_ptr<WorldHost> host;
};

} // namespace lantern
