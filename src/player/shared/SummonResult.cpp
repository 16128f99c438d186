#include "player/shared/SummonResult.h"

#include <algorithm>
#include <functional>

namespace lantern {

void SummonResultList::Count(int id)
{
    const auto entry = std::ranges::find(*this, id, &SummonResultEntry::GetId);
    if (entry != end())
        entry->SetCount(entry->GetCount() + 1);
    else
        emplace_back(id, 1);
}

void SummonResultList::SortById()
{
    std::ranges::sort(*this, std::greater{}, &SummonResultEntry::GetId);
}

} // namespace lantern
