#include "engine/documents/AccountRegister.h"

#include "engine/device/Crypto.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr size_t UserIdLength = 24;
constexpr size_t TimeLength = 12;
constexpr char TimeFirst = '0'; // begins ids that were made while the time stood in front

} // namespace

std::string MakeUserId()
{
    const int64_t now = std::max<int64_t>(Clock::Get().GetUtcNow().time_since_epoch().count(), 0);
    std::string chance = ToHex(RandomBytes((UserIdLength - TimeLength) / 2));
    if (chance.front() == TimeFirst)
        chance.front() = 'f';
    return fmt::format("{}{:0{}x}", chance, now, TimeLength);
}

bool IsUserId(std::string_view text)
{
    return text.size() == UserIdLength && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

UtcTime GetBirthTime(std::string_view userId)
{
    if (!userId.starts_with(TimeFirst))
        userId.remove_prefix(std::min(userId.size(), UserIdLength - TimeLength));
    int64_t time = 0;
    std::from_chars(userId.data(), userId.data() + std::min(userId.size(), TimeLength), time, 16);
    return UtcTime(std::chrono::milliseconds(time));
}

} // namespace lantern
