// What names of players and guilds must be: two to twelve letters and digits, without a word that nobody should read.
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

// What holds on every device, and for whoever writes a name into the shared documents.
std::optional<NameFault> FindNameFault(std::string_view name);
// The same for a name that is typed on a device: its language has its own letters and words.
std::optional<NameFault> FindTypedNameFault(const std::string& name, std::string_view deviceLanguage);

// Opponents that are made up bear these names. What looks like one of them is reserved, too.
bool IsReservedNickName(std::string_view name);

} // namespace lantern
