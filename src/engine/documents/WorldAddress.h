// The address of a world on a server: "lantern://HOST:PORT/FINGERPRINT". The fingerprint is that of a self-signed
// certificate; without one, the certificate has to come from a trusted authority.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace lantern {

struct WorldAddress
{
    static constexpr uint16_t DefaultPort = 7373;

    std::string host; // a name or an IP address; IPv6 without brackets
    uint16_t port = DefaultPort;
    std::string fingerprint = {};

    bool operator==(const WorldAddress&) const = default;

    std::string GetText() const;
    // Stays the same when the world moves to another machine: the name in its certificate, or its fingerprint.
    const std::string& GetIdentity() const { return fingerprint.empty() ? host : fingerprint; }
    bool IsOnThisMachine() const { return host == "localhost" || host == "127.0.0.1" || host == "::1"; }
};

// Whether a typed text is meant as an address, valid or not, and not as a folder.
bool LooksLikeWorldAddress(std::string_view text);

// Throws std::runtime_error with a message for the player.
WorldAddress ParseWorldAddress(std::string_view text);

// The first 16 bytes of a certificate's SHA-256 digest, as an address holds them.
std::string MakeFingerprint(std::string_view certificate);

} // namespace lantern
