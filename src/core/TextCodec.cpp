/*
 * Converts between bytes and Base64url by swapping the two letters that differ and leaving the
 * rest to the standard Base64 functions.
 */
#include "core/TextCodec.h"

#include "engine/device/Crypto.h"

#include <algorithm>
#include <stdexcept>

namespace lantern {

std::string TextCodec::Decode(std::string_view text)
{
    std::string standard(text);
    std::ranges::replace(standard, '-', '+');
    std::ranges::replace(standard, '_', '/');
    // Four letters carry three bytes. A single letter left over has only six bits, too few for a
    // byte.
    if (standard.size() % 4 == 1)
        throw std::invalid_argument("Invalid Base64 URL encoding.");
    // Restores the padding: lengths of 6, 7 and 8 get two, one and no '='.
    standard.append((4 - standard.size() % 4) % 4, '=');
    const auto bytes = DecodeBase64(standard);
    if (!bytes)
        throw std::invalid_argument("Invalid Base64 text.");
    return *bytes;
}

std::string TextCodec::Encode(std::string_view bytes)
{
    std::string text = EncodeBase64(bytes);
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    // Without padding, find returns npos and substr keeps the whole text.
    return text.substr(0, text.find('='));
}

} // namespace lantern
