// Helpers for serialization tests: change every field of a player's document, and find differences between documents.
#pragma once

#include "features/characters/CharacterCollection.h"
#include "player/PlayerData.h"
#include "player/PlayerFile.h"

#include <string>
#include <vector>

namespace lantern {

// Changes every field to another valid value.
inline void ChangeAll(Document& document)
{
    constexpr std::int64_t LastHero = 49999; // in the slots of decks, which only keep known heroes
    constexpr std::int64_t AnotherHero = 40101;
    std::vector<std::string> names;
    for (const auto& field : document)
        names.push_back(field.name);
    for (const std::string& name : names) {
        Value& value = *document.Find(name);
        if (auto* map = value.As<Document>())
            ChangeAll(*map);
        else if (auto* number = value.As<std::int64_t>())
            *number = name == "ID" && *number <= LastHero ? AnotherHero : *number + 1;
        else if (auto* fraction = value.As<double>())
            *fraction += 1.5;
        else if (auto* flag = value.As<bool>())
            *flag = !*flag;
        else if (name != "Info" && name != "AAUID") // mails need their format, and the id is set by the sign-in
            value = "one:two";
    }
}

// The player's document with changes in every field.
inline Document MakeChangedDocument(PlayerData& player)
{
    for (OwnedCharacter* character : player.Characters().GetCharacters()) // slots are saved once they were rolled
        for (CharPotentialSlot& slot : character->GetPotentials())
            slot.SetOption(PotentialType::HP);
    const Document before = WritePlayer(player);
    Document changed = before;
    ChangeAll(changed);
    changed.Map("AAUserData").Set("TimeStamp", *before.GetMap("AAUserData").Find("TimeStamp"));
    for (const char* dungeon : {"WORLDBOSS", "ARENA", "ARENA_GLOBAL"}) // they have one stage
        changed.Map("Dungeon").Map(dungeon).Set("FloorIndex", 0);
    return changed;
}

// Path of the first field that the other document lacks, or has with another value.
inline std::string FindMissingField(const Document& one, const Document& other)
{
    for (const auto& field : one) {
        const Value* match = other.Find(field.name);
        if (match && field.value == *match)
            continue;
        const auto* map = field.value.As<Document>();
        const auto* otherMap = match ? match->As<Document>() : nullptr;
        if (!map || !otherMap)
            return field.name;
        if (const std::string loss = FindMissingField(*map, *otherMap); !loss.empty())
            return field.name + "/" + loss;
    }
    return "";
}

// Path of the first difference; empty for equal documents.
inline std::string FindDifference(const Document& one, const Document& other)
{
    const std::string loss = FindMissingField(one, other);
    return loss.empty() ? FindMissingField(other, one) : loss;
}

} // namespace lantern
