// A store that opens a world's file directly, or with LANTERNROAD_TEST_HOME=service through a service of its own.
#pragma once

#include "engine/documents/DatabaseWorld.h"
#include "net/RemoteWorld.h"
#include "net/WorldHost.h"
#include "StoreFixture.h"

#include <cstdlib>
#include <memory>
#include <string_view>

namespace lantern {

inline bool IsBehindService()
{
    const char* home = std::getenv("LANTERNROAD_TEST_HOME");
    return home && std::string_view(home) == "service";
}

class TestService
{
public:
    TestService(const std::filesystem::path& file, const WorldDefinition& world)
    {
        if (!IsBehindService())
            return;
        ServiceSettings settings{.worldFile = file, .world = world, .listenAt = "127.0.0.1", .workers = 2};
        static const TestFolder folder; // games know a world by its certificate
        settings.certificate = folder.path / SelfSignedCertificateFile;
        settings.key = folder.path / SelfSignedKeyFile;
        settings.callsPerSecond = settings.signInsPerSecond = 0;
        settings.maxUnauthenticatedMessageBytes = 1 << 20; // these clients don't sign in
        address.fingerprint = EnsureSelfSignedCertificate(folder.path);
        m_host = std::make_unique<WorldHost>(settings);
        address.port = m_host->GetPort();
    }

    WorldAddress address{"127.0.0.1"};

private:
    std::unique_ptr<WorldHost> m_host;
};

class TestStore : private TestService, public DocumentStore
{
public:
    TestStore(const std::filesystem::path& file, const WorldDefinition& world)
        : TestService(file, world),
          DocumentStore([=, this](BackendStatus& status) -> std::unique_ptr<WorldBackend> {
              if (IsBehindService())
                  return OpenRemoteWorld(address, status, std::chrono::minutes(10)); // a busy machine is slow
              return std::make_unique<DatabaseWorld>(file, world);
          })
    {
    }
};

} // namespace lantern
