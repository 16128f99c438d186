// Sorts short lists that mostly are in order already, and keeps the order of equal ones.
#pragma once

#include <algorithm>

namespace lantern {

// `before(one, other)`: whether one comes first.
template <class List, class Before>
void StableSort(List& list, Before before)
{
    // One by one into the sorted part.
    for (auto next = list.begin(); next != list.end(); ++next)
        std::rotate(std::upper_bound(list.begin(), next, *next, before), next, next + 1);
}

} // namespace lantern
