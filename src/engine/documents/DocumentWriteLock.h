// Locks documents against other writers of this process. This avoids serialization failures and retries when many write
// to the same document.
#pragma once

#include "engine/documents/DocumentRules.h"

#include <mutex>
#include <span>
#include <vector>

namespace lantern {

class DocumentWriteLock
{
public:
    explicit DocumentWriteLock(std::span<const DocumentChange> changes);

private:
    std::vector<std::unique_lock<std::mutex>> m_locks;
};

} // namespace lantern
