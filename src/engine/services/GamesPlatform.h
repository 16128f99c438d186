// The games platform of desktops: an account for each profile folder, which signs in without a question.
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

    // False if the platform refuses. The sign-in token may arrive later.
    Task<bool> Authenticate();
    bool IsAuthenticated() const { return m_authenticated; }
    const std::string& GetSignInToken() const { return m_signInToken; } // empty until it has arrived
    void SignOut();                                                     // the next sign-in opens the same account

private:
    DocumentStore& m_store;
    const std::filesystem::path m_secretFile;
    std::string m_signInToken;
    bool m_authenticated = false;
};

} // namespace lantern
