// Plays Apple, and the browser that leads there: over real HTTPS, with keys of its own.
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

    // What the player does with a page that a game has opened, and what the browser shows him then.
    std::string Visit(const std::string& page);
    // Where it leads on to by itself: to the game that waits on this machine, if there is one.
    static std::string GoOn(const std::string& shown);

    void WaitForRevoked(const std::string& accessToken);

    bool refuses = false; // the player, on the page
    bool isDown = false;
    std::string keyId = "one";  // of the next tokens and the published keys
    nlohmann::json claims = {}; // of the next tokens, where they differ from honest ones
    std::mutex silence;         // while somebody holds this, nothing is revoked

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
