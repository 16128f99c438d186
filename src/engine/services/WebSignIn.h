// Signing in with an account of the web: the player confirms on a page in the browser, which answers with tokens. A
// game whose settings name no such service has none of these, and shows no button for it; the world then refuses such
// credentials too (DocumentWorld::webIdentityCheck).
#pragma once

#include "engine/async/Task.h"
#include "engine/documents/Credential.h"

#include <optional>
#include <string>

namespace lantern {

struct WebSignInSettings
{
    std::string clientId;
    std::string returnAddress; // opens the game again
    std::string scopes;
};

class WebSignIn
{
public:
    virtual ~WebSignIn() = default;

    // The page sees only the hash of the nonce; the raw one goes into the credential. None when the player gives up.
    virtual Task<std::optional<Credential>> Authorize(std::string rawNonce) = 0;
    virtual Task<> SignOut() = 0; // takes back the access token
};

} // namespace lantern
