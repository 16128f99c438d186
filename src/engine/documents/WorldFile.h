// A world's file as games may use it: documents under the rules of access, accounts, and the world's own work. Used on
// the store's thread.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/AccountRegister.h"
#include "engine/documents/DocumentDatabase.h"

#include <filesystem>
#include <functional>
#include <string>

namespace lantern {

class WorldFile
{
public:
    WorldFile(const std::filesystem::path& file, const DocumentWorld& world);
    ~WorldFile();

    // One transaction in the name of whoever the session belongs to. Throws AccessDenied where the rules say no.
    void Read(const std::string& session, const std::function<void(DocumentReader&)>& work);
    void Write(const std::string& session, const std::function<void(DocumentTransaction&)>& work,
               Durability durability);

    void UseAccounts(const std::function<void(AccountRegister&)>& work);

    DocumentDatabase::Version GetVersion(const DocumentReference& document) { return m_database.GetVersion(document); }
    bool HasChanged(); // since it was last asked, whoever did it

    // Does the world's own work when it is time, unless another game has taken that on.
    void Tend();

private:
    const DocumentRules& GetRules() const;
    void Welcome(DocumentTransaction& documents);
    bool TakeLock();

    const DocumentWorld m_world;
    DocumentDatabase m_database;
    AccountRegister m_accounts;
    int64_t m_seenForeignChanges = 0;
    bool m_hasOwnChanges = false;
    std::filesystem::path m_lockFile;
    int m_lock = -1;
    UtcTime m_tended;
};

} // namespace lantern
