// What names of players and guilds must be: two to twelve letters and digits, without a word that nobody should read.
#pragma once

#include <optional>
#include <string>

namespace lantern {

enum class NameFault
{
    Length,
    Space,
    Letters,
    BlockedWord
};

std::optional<NameFault> FindNameFault(const std::string& name);

} // namespace lantern
