#include "cloud/LoginDocument.h"

#include "core/Version.h"
#include "player/ServerConfig.h"

#include <cstdio>
#include <stdexcept>

namespace lantern {

namespace {

// "1.10.0" comes after "1.9.9".
std::int64_t ParseVersion(const std::string& text)
{
    int major = 0, minor = 0, patch = 0;
    if (std::sscanf(text.c_str(), "%d.%d.%d", &major, &minor, &patch) != 3)
        throw std::runtime_error("invalid version \"" + text + "\"");
    return major * 1'000'000ll + minor * 1'000ll + patch;
}

} // namespace

bool ReadLoginDocument(const Document& login, ServerConfig& config)
{
    std::map<ServerConfigKind, std::string> switches;
    const Document& block = login.GetMap(LoginField::ClosedParts);
    for (const ServerConfigKind kind : EnumMembers<ServerConfigKind>())
        if (const std::string name(EnumName(kind)); block.Has(name))
            switches[kind] = block.Get<std::string>(name, "");
    config.SetSwitches(std::move(switches));
    if (config.IsClosed(ServerConfigKind::Game))
        return false; // the game is closed for all versions

    const std::int64_t version = ParseVersion(ApplicationVersion);
    const std::string* review = login.Find<std::string>(LoginField::ReviewedVersion);
    config.SetReview(review && ParseVersion(*review) == version);
    config.SetPracticeShop(login.Get(LoginField::PracticeShop, true));
    const std::string* lowest = login.Find<std::string>(LoginField::LowestVersion);
    return lowest && version >= ParseVersion(*lowest);
}

} // namespace lantern
