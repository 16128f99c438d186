// Base64url encoding, as used in URLs and JWTs.
#pragma once

#include <string>
#include <string_view>

namespace lantern {

class TextCodec
{
public:
    // Also accepts the standard alphabet and padding. Throws std::invalid_argument for any other text.
    static std::string Decode(std::string_view text);
    static std::string Encode(std::string_view bytes); // without padding
};

} // namespace lantern
