#include "engine/documents/AccountRegister.h"

#include "engine/device/Crypto.h"

namespace lantern {

namespace {

constexpr size_t UserIdLength = 24;

} // namespace

std::string MakeUserId()
{
    return ToHex(RandomBytes(UserIdLength / 2));
}

bool IsUserId(std::string_view text)
{
    return text.size() == UserIdLength && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

} // namespace lantern
