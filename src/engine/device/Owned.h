// A unique_ptr for an object of a C library, with the function that frees it: `Owned<X509, X509_free>`.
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
