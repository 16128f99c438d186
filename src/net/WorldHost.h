// Serves a world to games on other machines, from the start to the end of this object.
//
//     WorldHost host({.place = GetWorldFile(), .world = MakeGameWorld(), .certificate = ..., .key = ...});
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

    // Takes no more games, finishes what was asked, and ends. Games go on with another process, or wait for this one.
    void Stop();

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

// The service's own certificate, made on first use. Returns its fingerprint.
std::string KeepOwnCertificate(const std::filesystem::path& certificate, const std::filesystem::path& key);

} // namespace lantern
