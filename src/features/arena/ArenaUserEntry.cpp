#include "features/arena/ArenaUserEntry.h"

#include "core/constants/Social.h"
#include "core/LogUtil.h"

#include <algorithm>

namespace lantern {

namespace {

// Another player's client has written the team, so invalid heroes are left out.
void ReadTeam(const Document& slots, ArenaUserEntry::Team& team)
{
    for (std::size_t slot = 0; slot < team.size(); ++slot) {
        const Document* stored = slots.Find<Document>(std::to_string(slot));
        if (!stored)
            continue;
        try {
            ArenaUserCharEntry hero;
            DocumentFields fields = DocumentFields::Loader(*stored);
            hero.VisitFields(fields);
            team[slot] = hero;
        } catch (const DocumentError& error) {
            LogUtil::Log("Skipped an invalid hero of another player: {}", error.what());
        }
    }
}

} // namespace

void ArenaUserCharEntry::VisitFields(DocumentFields& fields)
{
    fields.Required("ID", m_charId);
    fields.Optional("CostumeID", m_costumeId);
    fields.Optional("Level", m_level);
    fields.Optional("Transcend", m_transcend);
    fields.Optional("IfritLevel", m_ifritLevel);
    fields.Map("Stat", [this](DocumentFields& stats) {
        for (const StatType type : EnumMembers<StatType>())
            stats.Optional(EnumName(type), m_stats[type]);
    });
}

const ArenaUserCharEntry* ArenaUserEntry::FindChar(int charId) const
{
    for (const Team& team : m_teams) {
        const auto found = std::ranges::find(team, charId, &ArenaUserCharEntry::GetCharId);
        if (found != team.end())
            return &*found;
    }
    return nullptr;
}

void ArenaUserEntry::Parse(const Document& document, std::int64_t ownRating)
{
    constexpr double MaxRating = 1e12; // another player's client has written it
    const Value* rating = document.Find(ArenaField::Rating);
    const std::optional<double> number = rating ? rating->AsNumber() : std::nullopt;
    m_rating = number ? static_cast<std::int64_t>(std::clamp(*number, 0.0, MaxRating)) : ownRating;
    m_nickName = document.Get(ArenaField::NickName, std::string(GameConstants::DefaultNickName));
    m_equipPetId = static_cast<int>(document.Get<std::int64_t>(ArenaField::PetId, 0));
    m_teams = {};
    ReadTeam(document.GetMap(ArenaField::Team), m_teams.front());
    for (std::size_t number = 0; number < m_teams.size(); ++number)
        ReadTeam(document.GetMap(ArenaField::Team + std::to_string(number)), m_teams[number]);
}

} // namespace lantern
