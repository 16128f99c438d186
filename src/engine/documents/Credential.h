// Proofs of who somebody is.
#pragma once

#include "engine/device/Clock.h"

#include <functional>
#include <optional>
#include <string>

namespace lantern {

enum class CredentialKind
{
    Guest,
    Platform,
    Apple
};

struct Credential
{
    CredentialKind kind = CredentialKind::Guest;
    std::string token = {};       // a guest's secret, or the identity token of a platform
    std::string rawNonce = {};    // Apple: the text whose hash stands in the token
    std::string accessToken = {}; // Apple
};

// Checks signature, audience, expiry and nonce of an identity token and says whom it names; none when it isn't valid.
using IdentityCheck = std::function<std::optional<std::string>(const Credential&, UtcTime now)>;

} // namespace lantern
