// A thing of a C library, which has a function of its own to put it away: `Owned<X509, X509_free>`.
#pragma once

#include <memory>

namespace lantern {

template <auto Free>
struct Freeing
{
    template <class T>
    void operator()(T* thing) const
    {
        Free(thing);
    }
};
template <class T, auto Free>
using Owned = std::unique_ptr<T, Freeing<Free>>;

} // namespace lantern
