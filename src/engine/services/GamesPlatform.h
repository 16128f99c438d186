// The games platform of a desktop: one account in each profile's folder, which signs in without asking.
#pragma once

#include "engine/async/Task.h"
#include "engine/documents/DocumentStore.h"

#include <filesystem>
#include <string>

namespace lantern {

class GamesPlatform
{
public:
    GamesPlatform(DocumentStore& store, std::filesystem::path profileFolder);

    // False when the platform refuses. The identity token may come later.
    Task<bool> Authenticate();
    bool IsAuthenticated() const { return m_authenticated; }
    const std::string& GetIdentityToken() const { return m_identityToken; } // empty until it is there
    void SignOut(); // the account stays: the next sign-in finds it again

private:
    DocumentStore& m_store;
    const std::filesystem::path m_secretFile;
    std::string m_identityToken;
    bool m_authenticated = false;
};

} // namespace lantern
