#include "engine/documents/AccountRegister.h"

#include "engine/device/Crypto.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>
#include <random>

namespace lantern {

namespace {

constexpr size_t UserIdLength = 24;
constexpr size_t TimeLength = 12;

} // namespace

std::string MakeUserId()
{
    constexpr int64_t day = std::chrono::milliseconds(std::chrono::days(1)).count();
    const int64_t now = Clock::Get().GetUtcNow().time_since_epoch().count();
    const int64_t time = std::max<int64_t>(now - std::random_device()() % day, 0);
    return fmt::format("{:0{}x}{}", time, TimeLength, ToHex(RandomBytes((UserIdLength - TimeLength) / 2)));
}

bool IsUserId(std::string_view text)
{
    return text.size() == UserIdLength && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

UtcTime GetCreationTime(std::string_view userId)
{
    int64_t time = 0;
    std::from_chars(userId.data(), userId.data() + std::min(userId.size(), TimeLength), time, 16);
    return UtcTime(std::chrono::milliseconds(time));
}

} // namespace lantern
