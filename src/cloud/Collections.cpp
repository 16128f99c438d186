#include "cloud/Collections.h"

#include <fmt/format.h>
#include <utf8proc.h>

namespace lantern {

bool IsSecondServer(ServerType server)
{
    return EnumName(server).ends_with('2');
}

std::string GetServerSuffix(ServerType server)
{
    return server == ServerType::KOR1 ? std::string() : "_" + std::string(EnumName(server));
}

std::string GetGroupSuffix(ServerType server)
{
    return IsSecondServer(server) ? "2" : "";
}

std::string OfServer(std::string_view collection, ServerType server)
{
    return std::string(collection) + GetServerSuffix(server);
}

std::string OfGroup(std::string_view collection, ServerType server)
{
    return std::string(collection) + GetGroupSuffix(server);
}

DocumentReference GetArenaTeam(BattleType arena, const std::string& userId, ServerType server)
{
    if (arena == BattleType::ARENA)
        return {OfServer(Collections::Arena, server), userId};
    return {OfGroup(Collections::ArenaGlobal, server), fmt::format("{}_{}", userId, EnumName(server))};
}

std::string LowerName(std::string_view name)
{
    std::string lower;
    const auto* letters = reinterpret_cast<const utf8proc_uint8_t*>(name.data());
    for (size_t index = 0; index < name.size();) {
        utf8proc_int32_t letter = 0;
        const auto length =
            utf8proc_iterate(letters + index, static_cast<utf8proc_ssize_t>(name.size() - index), &letter);
        if (length <= 0) { // no letter: stays as it is
            lower += name[index++];
            continue;
        }
        utf8proc_uint8_t bytes[4];
        lower.append(reinterpret_cast<char*>(bytes), utf8proc_encode_char(utf8proc_tolower(letter), bytes));
        index += static_cast<size_t>(length);
    }
    return lower;
}

} // namespace lantern
