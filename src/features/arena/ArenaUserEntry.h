// Another player's saved party: an opponent in the arenas and in the guild war.
#pragma once

#include "core/constants/Party.h"
#include "core/constants/Social.h"
#include "core/StatTypes.h"
#include "player/shared/DocumentFields.h"

#include <array>
#include <cstdint>
#include <string>

namespace lantern {

// Names of the fields in the documents of arena teams. They are stored and can't change.
namespace ArenaField {
inline constexpr const char* NickName = "1NickName";
inline constexpr const char* Rating = "2Rating";
inline constexpr const char* PetId = "3EquipPetID";
inline constexpr const char* Level = "4Level";   // in the global arena
inline constexpr const char* Server = "5Server"; // in the global arena
inline constexpr const char* Team = "Char";      // in the global arena three, with the number appended
} // namespace ArenaField

// The hero in one slot of the party.
class ArenaUserCharEntry
{
public:
    int GetCharId() const { return m_charId; } // 0: none
    void SetCharId(int charId) { m_charId = charId; }
    int GetCostumeId() const { return m_costumeId; }
    void SetCostumeId(int costumeId) { m_costumeId = costumeId; }
    std::int64_t GetLevel() const { return m_level; }
    void SetLevel(std::int64_t level) { m_level = level; }
    int GetTranscend() const { return m_transcend; }
    void SetTranscend(int steps) { m_transcend = steps; }
    int GetIfritLevel() const { return m_ifritLevel; }
    void SetIfritLevel(int level) { m_ifritLevel = level; }
    // As they were when the party was saved, without buffs.
    double GetStat(StatType type) const { return m_stats[type]; }
    void SetStat(StatType type, double value) { m_stats[type] = value; }

    void VisitFields(DocumentFields& fields);

private:
    int m_charId = 0;
    int m_costumeId = 0;
    std::int64_t m_level = 0;
    int m_transcend = 0;
    int m_ifritLevel = 0;
    EnumArray<StatType, double> m_stats{};
};

class ArenaUserEntry
{
public:
    using Team = std::array<ArenaUserCharEntry, GameConstants::DeckSlotCount>;

    std::int64_t GetRating() const { return m_rating; }
    void SetRating(std::int64_t rating) { m_rating = rating; }
    const std::string& GetNickName() const { return m_nickName; }
    void SetNickName(std::string name) { m_nickName = std::move(name); }
    int GetEquipPetId() const { return m_equipPetId; }
    void SetEquipPetId(int petId) { m_equipPetId = petId; }
    Team& GetTeam(int round) { return m_teams.at(round); } // the arena has one, the global arena three
    const Team& GetTeam(int round) const { return m_teams.at(round); }
    const ArenaUserCharEntry* FindChar(int charId) const;

    // An entry of either arena. A rating that can't be read becomes `ownRating`.
    void Parse(const Document& document, std::int64_t ownRating);

private:
    std::int64_t m_rating = 0;
    std::string m_nickName{GameConstants::DefaultNickName};
    int m_equipPetId = 0;
    std::array<Team, GameConstants::ArenaDeckCount> m_teams;
};

} // namespace lantern
