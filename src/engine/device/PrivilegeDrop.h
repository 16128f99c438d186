// Lets a process of root act with the rights of a folder's owner, until this object is destroyed. New files belong to
// the owner, and symbolic links can't expose files of root. Does nothing for other users, but throws an exception that
// names the owner when they may not enter the folder.
//
//     const PrivilegeDrop drop(folder); // or, before it is made, the nearest one above it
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
    ~PrivilegeDrop(); // back to who it was before; several go in the order opposite to that in which they came
    PrivilegeDrop(const PrivilegeDrop&) = delete;

    const std::string& GetName() const { return m_name; } // empty where nobody acts for somebody else
    void MakePermanent() const; // for good: whoever gets hold of the process is no root either

private:
    std::string m_name;
    const uid_t m_userBefore;
    const gid_t m_groupBefore;
    std::vector<gid_t> m_groupsBefore;
};

} // namespace lantern
