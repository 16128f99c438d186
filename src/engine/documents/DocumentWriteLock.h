// Writers to the same documents take turns within a process. Without that, a database lets them begin together, undoes
// the work of all but the first, and has it done again.
#pragma once

#include "engine/documents/DocumentRules.h"

#include <mutex>
#include <span>
#include <vector>

namespace lantern {

class DocumentWriteLock
{
public:
    explicit DocumentWriteLock(std::span<const DocumentChange> changes); // locks the changed documents

private:
    std::vector<std::unique_lock<std::mutex>> m_turns;
};

} // namespace lantern
