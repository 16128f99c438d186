// Serves a world to clients on other machines, for the lifetime of this object.
//
//     WorldHost host({.worldFile = GetWorldFile(), .world = MakeGameWorld(), .certificate = ..., .key = ...});
#pragma once

#include "engine/documents/WorldAddress.h"
#include "net/ServiceSettings.h"

#include <memory>

namespace lantern {

class WorldHost
{
public:
    explicit WorldHost(ServiceSettings settings); // throws StoreError with a sentence when it can't
    ~WorldHost();                                 // see Stop

    uint16_t GetPort() const;
    uint16_t GetMonitorPort() const;

    // Accepts no more clients, finishes pending calls, and ends. Clients reconnect to another process or wait for this.
    void Stop();

private:
    struct Impl;
    std::chrono::seconds m_shutdownDelay{};
    std::unique_ptr<Impl> m_impl;
};

// The service's own certificate in a world's folder, and its key.
constexpr const char* SelfSignedCertificateFile = "service.pem";
constexpr const char* SelfSignedKeyFile = "service.key";

// Made on first use; several processes may start at the same time. Returns the certificate's fingerprint.
std::string EnsureSelfSignedCertificate(const std::filesystem::path& folder);
// For a world that moves: its address stays. Returns what writes the certificate into the new folder, or throws when
// that has one of its own.
std::function<void(const std::filesystem::path& to)> PrepareCertificateCopy(const std::filesystem::path& from);

} // namespace lantern
