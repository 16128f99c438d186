// How a world is served.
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
    std::filesystem::path place; // of the world
    WorldDefinition world;

    std::string listenAt;              // the number of a network; empty: all of this machine
    uint16_t port = 0;                 // 0: any that is free
    std::filesystem::path certificate; // PEM; read again when they change
    std::filesystem::path key;

    // For sign-ins with an account of the web, where the service offers them.
    std::function<std::string(const std::string& nonceHash, uint16_t port)> getWebPage; // see AccountRegister
    std::function<void(const std::string& accessToken)> revokeConsent;

    bool isBehindBalancer = false; // see WebServerSettings

    // Serves /health for load balancers and /metrics for monitoring, in plain text, for the operators' own network.
    std::string monitorAt = "127.0.0.1";
    std::optional<uint16_t> monitorPort = {}; // none: no monitoring
    std::chrono::seconds farewell{0}; // goes on serving so long after it was asked to end, for balancers to notice

    int workers = 4;            // threads, each with a connection to the database
    double callsPerSecond = 20; // of one player; 0: no limit
    double callBurst = 100;
    double signInsPerSecond = 5;    // of one address
    double signInBurst = 100;       // a school comes in together
    double newAccountsPerDay = 300; // accounts that one address makes; also how many at once
    // With signInsPerSecond 0 there is no limit for unauthenticated clients either.
    ConnectionLimitSettings connectionLimits{.maxUnauthenticatedPerNetwork = 100};
    size_t maxUnauthenticatedMessageBytes = 8 << 10;
};

} // namespace lantern
