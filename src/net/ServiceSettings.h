// The settings of a world's service.
#pragma once

#include "engine/documents/WorldDefinition.h"
#include "engine/web/ConnectionLimits.h"

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>

namespace lantern {

struct ServiceSettings
{
    std::filesystem::path worldFile;
    WorldDefinition world;

    std::string listenAt;              // an IP address; empty: all of this machine
    uint16_t port = 0;                 // 0: any free one
    std::filesystem::path certificate; // PEM; both files are reloaded when they change
    std::filesystem::path key;

    // For sign-in with a web account, where the service offers it.
    std::function<std::string(const std::string& nonceHash, uint16_t port)> getWebPage; // see AccountRegister
    std::function<void(const std::string& accessToken)> revokeConsent;

    bool isBehindBalancer = false; // see WebServerSettings

    // Serves /health for load balancers and /metrics for monitoring, over plain HTTP.
    std::string monitorAt = "127.0.0.1";
    std::optional<uint16_t> monitorPort = {}; // none: no monitoring
    std::chrono::seconds shutdownDelay{0};    // serves on this long after a stop signal, until load balancers notice

    int workers = 4;            // threads, each with a connection to the database
    double callsPerSecond = 20; // of one player; 0: no limit
    double callBurst = 100;
    double signInsPerSecond = 5;    // of one network; 0: no limits per network
    double signInBurst = 100;       // a school signs in at once
    double newAccountsPerDay = 300; // of one network; also the burst
    ConnectionLimitSettings connectionLimits{.maxUnauthenticatedPerNetwork = 100};
    size_t maxUnauthenticatedMessageBytes = 8 << 10;
};

} // namespace lantern
