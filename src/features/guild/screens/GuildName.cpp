/*
 * Checks a guild name against the shared rules for typed names and returns the text that explains
 * the error, or nullopt if the name passes.
 */
#include "features/guild/screens/GuildName.h"

#include "core/TextId.h"
#include "engine/device/Device.h"
#include "features/social/NameRules.h"

namespace lantern {

std::optional<TextId> ValidateGuildName(const std::string& name)
{
    const auto error = ValidateTypedName(name, GetSystemLanguage());
    if (!error)
        return std::nullopt;
    switch (*error) {
    case NameError::Length:
        return TextId::GuildNameLength;
    case NameError::BlockedWord:
        return TextId::NameHasBlockedWord;
    // Any other error is reported as a problem with the characters.
    default:
        return TextId::GuildNameCharacters;
    }
}

} // namespace lantern
