// Stable insertion sort, for short lists that are mostly sorted already.
#pragma once

#include <algorithm>

namespace lantern {

// `before(one, other)`: whether one comes first.
template <class List, class Before>
void StableSort(List& list, Before before)
{
    // Inserts each element into the sorted range before it.
    for (auto next = list.begin(); next != list.end(); ++next)
        std::rotate(std::upper_bound(list.begin(), next, *next, before), next, next + 1);
}

} // namespace lantern
