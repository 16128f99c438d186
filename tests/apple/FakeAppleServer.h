// Stands in for Apple's server and the player's browser, over real HTTPS with its own keys.
#pragma once

#include "../core/SignedTokens.h"
#include "../documents/StoreFixture.h"
#include "engine/web/WebServer.h"

#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <set>

namespace lantern {

// A certificate for this machine's own address, and the key to it.
void MakeLocalCertificate(const std::filesystem::path& certificate, const std::filesystem::path& key);

class FakeAppleServer
{
public:
    explicit FakeAppleServer(const std::filesystem::path& folder); // also of the service, "service.pem"

    std::string GetAddress() const;
    std::filesystem::path GetAuthorities() const { return m_certificate; }

    // Confirms or refuses on the page that the game has opened. Returns the page that the browser shows next.
    std::string Visit(const std::string& page);
    // Submits that page's form to the game that waits on this machine. Returns the answer, empty if none waits.
    static std::string GoOn(const std::string& shown);

    void WaitForRevoked(const std::string& accessToken);

    bool refuses = false; // the player, on the page
    bool isDown = false;
    std::string keyId = "one";  // of the next tokens and the published keys
    nlohmann::json claims = {}; // of the next tokens, where they differ from valid ones
    std::mutex silence;         // while this is locked, nothing is revoked

private:
    PageResponse Answer(const PageRequest& request);

    TokenKey m_key;
    const std::filesystem::path m_certificate, m_serviceCertificate;
    std::map<std::string, std::string> m_codes; // and the nonces that they were given for
    std::set<std::string> m_revoked;            // access tokens; guarded
    std::mutex m_mutex;
    std::condition_variable m_wake;
    WebServer m_server; // last: it ends first
};

} // namespace lantern
