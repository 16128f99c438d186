#include "player/PlayerFile.h"

#include "engine/app/CommandLine.h"
#include "engine/documents/DocumentJson.h"
#include "features/events/GuideProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerPresets.h"
#include "player/PlayerProfile.h"
#include "player/shared/DocumentFields.h"

#include <fmt/format.h>
#include <fstream>
#include <iterator>
#include <nlohmann/json.hpp>

namespace lantern {

Document WritePlayer(PlayerData& player)
{
    Document document;
    DocumentFields fields = DocumentFields::Writer(document);
    player.VisitFields(fields);
    return document;
}

void LoadPlayer(PlayerData& player, const Document& document)
{
    const std::string userId = player.Profile().GetUserId();
    player.ResetAll();
    player.Profile().SetUserId(userId);
    DocumentFields fields = DocumentFields::Loader(document);
    player.VisitFields(fields);
    player.Guide().Advance();
}

Document ReadPlayerFile(const std::string& name)
{
    if (const auto preset = MakePlayerPreset(name))
        return WritePlayer(*preset);
    std::ifstream file(name);
    if (!file)
        throw ArgumentError(
            fmt::format("Unknown player \"{}\": give a file, \"starter\", \"late\" or \"grown\".", name));
    try {
        const Value value = ReadValue(std::string(std::istreambuf_iterator<char>(file), {}));
        if (const auto* document = value.As<Document>())
            return *document;
    } catch (const std::runtime_error&) {
    }
    throw ArgumentError(fmt::format("\"{}\" isn't a player's file.", name));
}

void WritePlayerFile(const std::string& name, PlayerData& player)
{
    const std::string text = WriteValue(WritePlayer(player));
    std::ofstream file(name);
    file << nlohmann::ordered_json::parse(text).dump(1) << '\n'; // a field on each line
    if (!file.flush())
        throw ArgumentError(fmt::format("\"{}\" can't be written.", name));
}

} // namespace lantern
