// A unique_ptr for an object of a C library, with the function that frees it: `Owned<X509, X509_free>`.
#pragma once

#include <memory>

namespace lantern {

template <auto Free>
struct Deleter
{
    template <class T>
    void operator()(T* object) const
    {
        Free(object);
    }
};
template <class T, auto Free>
using Owned = std::unique_ptr<T, Deleter<Free>>;

} // namespace lantern
