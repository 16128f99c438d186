// A service of its own for each test, asked by games and by whoever speaks its language.
#pragma once

#include "../core/OwnPort.h"
#include "../documents/TestStore.h"
#include "net/ServiceLink.h"
#include "net/ServiceTrust.h"

#include <fmt/format.h>

namespace lantern {

class ServiceTest : public testing::Test
{
protected:
    ServiceTest()
    {
        settings.place = folder.path / "world.db";
        settings.world = {.indexes = {{"Name", "Name"}}, .rules = std::make_shared<OpenRules>()};
        settings.listenAt = "127.0.0.1";
        settings.certificate = folder.path / OwnCertificate;
        settings.key = folder.path / OwnKey;
        settings.workers = 2;
        static const uint16_t port = FindOwnPort();
        settings.port = address.port = port;
        address.fingerprint = KeepOwnCertificate(folder.path);
        Open();
    }
    void Open() { host = std::make_unique<WorldHost>(settings); }

    std::unique_ptr<DocumentStore> Join(const WorldAddress& where)
    {
        return std::make_unique<DocumentStore>([=](WorldContact& contact) { return OpenRemoteWorld(where, contact); });
    }

    std::unique_ptr<wire::World::Stub> Call()
    {
        return wire::World::NewStub(
            grpc::CreateChannel(fmt::format("127.0.0.1:{}", address.port),
                                ServiceTrust::MakeCredentials(std::make_shared<ServiceTrust>(address))));
    }
    std::string SignIn()
    {
        grpc::ClientContext context;
        ServiceLink::AddEntries(context, "");
        wire::Session session;
        EXPECT_TRUE(Call()->SignIn(&context, WriteWire(Credential{CredentialKind::Guest, "ann"}), &session).ok());
        return session.token();
    }

    const TestFolder folder;
    ServiceSettings settings;
    WorldAddress address{"127.0.0.1"};
    std::unique_ptr<WorldHost> host;
};

} // namespace lantern
