// Drops root privileges to those of a folder's owner, until this object is destroyed. New files belong to the owner,
// and symbolic links can't expose files of root. Without root privileges it only checks access to the folder, and
// throws an exception that names the owner if there is none.
//
//     const PrivilegeDrop drop(folder); // if it doesn't exist yet, its nearest parent counts
#pragma once

#include <filesystem>
#include <string>
#include <sys/types.h>
#include <vector>

namespace lantern {

class PrivilegeDrop
{
public:
    explicit PrivilegeDrop(const std::filesystem::path& folder);
    ~PrivilegeDrop(); // restores the rights from before; destroy several in reverse order
    PrivilegeDrop(const PrivilegeDrop&) = delete;

    const std::string& GetName() const { return m_name; } // of the owner; empty when no rights were changed
    void MakePermanent() const; // so that not even an attacker in this process can become root again

private:
    std::string m_name;
    const uid_t m_userBefore;
    const gid_t m_groupBefore;
    std::vector<gid_t> m_groupsBefore;
};

} // namespace lantern
