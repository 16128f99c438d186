// Where a world on another machine is to be found: "lantern://HOST:PORT/FINGERPRINT". The fingerprint is that of the
// service's own certificate; an address without one belongs to a service whose certificate everybody can check.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace lantern {

struct WorldAddress
{
    static constexpr uint16_t DefaultPort = 7373;

    std::string host; // a name or a number; IPv6 without brackets
    uint16_t port = DefaultPort;
    std::string fingerprint = {};

    bool operator==(const WorldAddress&) const = default;

    std::string GetText() const;
    // What stays the same about the world when it moves: the name that its certificate proves, or its fingerprint.
    const std::string& GetIdentity() const { return fingerprint.empty() ? host : fingerprint; }
};

// Whether somebody who typed this meant an address, right or wrong, and no folder.
bool LooksLikeWorldAddress(std::string_view text);

// Throws std::runtime_error with a sentence about what is wrong.
WorldAddress ParseWorldAddress(std::string_view text);

// The first 16 bytes of a certificate's SHA-256 digest, as an address holds them.
std::string MakeFingerprint(std::string_view certificate);

} // namespace lantern
