#include "engine/device/PrivilegeDrop.h"

#include <cerrno>
#include <cstdlib>
#include <fmt/format.h>
#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>

namespace lantern {

namespace {

// A missing folder passes: creating it reports its own errors later.
void CheckAccess(const std::filesystem::path& folder)
{
    if (access(folder.c_str(), R_OK | W_OK | X_OK) == 0 || errno != EACCES)
        return;
    struct stat found{};
    auto closed = std::filesystem::absolute(folder); // or one above it
    while (stat(closed.c_str(), &found) != 0 && closed.has_relative_path())
        closed = closed.parent_path();
    if (found.st_uid == getuid())
        return;
    const passwd* owner = getpwuid(found.st_uid);
    throw std::runtime_error(fmt::format("{} belongs to {}; only its owner and root can open a world there.",
                                         closed.string(), owner ? owner->pw_name : std::to_string(found.st_uid)));
}

} // namespace

PrivilegeDrop::PrivilegeDrop(const std::filesystem::path& folder)
    : m_userBefore(geteuid()),
      m_groupBefore(getegid()),
      m_groupsBefore(getgroups(0, nullptr))
{
    if (getuid() != 0) {
        CheckAccess(folder);
        return;
    }
    const auto check = [&](bool succeeded) {
        if (!succeeded)
            throw std::system_error(errno, std::generic_category(),
                                    fmt::format("{}: can't switch to its owner", folder.string()));
    };
    check(getgroups(static_cast<int>(m_groupsBefore.size()), m_groupsBefore.data()) >= 0);
    check(seteuid(0) == 0); // root may enter every folder, and become any user
    struct stat found{};
    auto path = std::filesystem::absolute(folder);
    for (; stat(path.c_str(), &found) != 0; path = path.parent_path())
        check(path.has_relative_path());
    // When a symbolic link leads to a folder of root, the link's owner counts, who may have planted it.
    for (struct stat link{}; found.st_uid == 0 && path.has_relative_path(); path = path.parent_path())
        if (lstat(path.c_str(), &link) == 0 && S_ISLNK(link.st_mode))
            found = link;
    if (found.st_uid == 0 && m_userBefore == 0)
        return;
    const passwd* owner = getpwuid(found.st_uid);
    m_name = owner ? owner->pw_name : std::to_string(found.st_uid);
    const gid_t group = owner ? owner->pw_gid : found.st_gid;
    check((owner ? initgroups(owner->pw_name, group) : setgroups(1, &group)) == 0);
    check(setegid(group) == 0 && seteuid(found.st_uid) == 0);
}

void PrivilegeDrop::MakePermanent() const
{
    const uid_t user = geteuid();
    const gid_t group = getegid();
    if (setresgid(group, group, group) != 0 || setresuid(user, user, user) != 0)
        throw std::system_error(errno, std::generic_category(), "can't drop root privileges");
}

PrivilegeDrop::~PrivilegeDrop()
{
    if (getuid() != 0 || geteuid() == m_userBefore)
        return;
    if (seteuid(0) != 0 || setgroups(m_groupsBefore.size(), m_groupsBefore.data()) != 0 ||
        setegid(m_groupBefore) != 0 || seteuid(m_userBefore) != 0)
        std::abort(); // never go on with the rights of another user
}

} // namespace lantern
