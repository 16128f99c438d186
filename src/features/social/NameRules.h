// Rules for the names of players and guilds: two to twelve letters and digits, without forbidden words.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace lantern {

enum class NameFault
{
    Length,
    Space,
    Letters,
    BlockedWord
};

// The rules that hold for every device. The access rules of the shared documents check them, too.
std::optional<NameFault> FindNameFault(std::string_view name);
// The same for a name that is typed on a device: its language has its own letters and words.
std::optional<NameFault> FindTypedNameFault(const std::string& name, std::string_view deviceLanguage);

// Opponents that are made up bear these names. What looks like one of them is reserved, too.
bool IsReservedNickName(std::string_view name);

} // namespace lantern
