#include "features/guild/screens/GuildName.h"

#include "core/TextId.h"
#include "engine/device/Device.h"
#include "features/social/NameRules.h"

namespace lantern {

std::optional<TextId> FindGuildNameFault(const std::string& name)
{
    const auto fault = FindTypedNameFault(name, GetSystemLanguage());
    if (!fault)
        return std::nullopt;
    switch (*fault) {
    case NameFault::Length:
        return TextId::GuildNameLength;
    case NameFault::BlockedWord:
        return TextId::NameHasBlockedWord;
    default:
        return TextId::GuildNameCharacters;
    }
}

} // namespace lantern
