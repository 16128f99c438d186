// Base64 as web addresses and signed tokens carry it.
#pragma once

#include <string>
#include <string_view>

namespace lantern {

class TextCodec
{
public:
    // The bytes of a text in this or in the standard alphabet, with or without filling at its end. Throws
    // std::invalid_argument for anything else.
    static std::string Decode(std::string_view text);
    static std::string Encode(std::string_view bytes); // without filling
};

} // namespace lantern
