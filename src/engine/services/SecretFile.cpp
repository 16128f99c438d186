#include "engine/services/SecretFile.h"

#include "engine/device/Crypto.h"
#include "engine/device/Paths.h"

#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

namespace lantern {

std::string LoadOrCreateSecret(const std::filesystem::path& file)
{
    if (const auto secret = ReadFile(file)) {
        if (!secret->empty())
            return *secret;
        std::filesystem::remove(file); // an empty secret never opens an account
    }
    const std::filesystem::path draft = file.string() + "." + ToHex(RandomBytes(4));
    ReplaceFile(draft, ToHex(RandomBytes(32)));
    // Both fail when another game was faster: then its secret holds. FAT has no links, NFS no such rename.
    if (link(draft.c_str(), file.c_str()) != 0)
        renameat2(AT_FDCWD, draft.c_str(), AT_FDCWD, file.c_str(), RENAME_NOREPLACE);
    std::filesystem::remove(draft);
    SyncFolder(file.parent_path()); // the account is lost with the secret
    if (const auto secret = ReadFile(file))
        return *secret;
    throw std::runtime_error(file.string() + " could not be written.");
}

} // namespace lantern
