// Root in somebody's folder: until this object goes, the whole process acts as the one whose folder it is. What it
// makes there is his own, and a link that he put there leads nowhere he couldn't go himself. Anybody else stays who he
// is; where he can't enter, an exception tells him whose folder it is.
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
