// Validation of player and guild names: two to twelve letters and digits, without forbidden words.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace lantern {

enum class NameError
{
    Length,
    Space,
    Letters,
    BlockedWord
};

// What is wrong with the length and the letters of a name. The access rules of the world use this, too.
std::optional<NameError> ValidateName(std::string_view name);
// Also checks for forbidden words in the game's language, and on Korean devices that all letters are Hangul or Latin.
std::optional<NameError> ValidateTypedName(const std::string& name, std::string_view deviceLanguage);

// Whether a bot has this name, or one that looks like it.
bool IsReservedNickName(std::string_view name);

} // namespace lantern
