#include "features/arena/ArenaOpponentList.h"

#include "core/constants/Party.h"
#include "core/constants/Social.h"
#include "core/GameNumber.h"
#include "core/Random.h"
#include "features/dungeons/DungeonDataSet.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr int MaxRatingSteps = 10; // by which the search widens
constexpr int RatingStep = 1000;
constexpr std::size_t EnoughCandidates = 4;
constexpr std::size_t MaxOpponents = 10; // from one search
constexpr std::size_t RefillThreshold = 2;

// Sets the flag for the duration of a search.
class SearchGuard
{
public:
    explicit SearchGuard(bool& flag) : m_flag(flag) { m_flag = true; }
    ~SearchGuard() { m_flag = false; }
    SearchGuard(const SearchGuard&) = delete;
    SearchGuard& operator=(const SearchGuard&) = delete;

private:
    bool& m_flag;
};

} // namespace

void ArenaOpponentList::Init()
{
    m_entries.clear();
    m_bSearching = false;
}

void ArenaOpponentList::EnsureOpponent()
{
    if (m_entries.empty())
        m_entries.push_back(CreateBot());
}

void ArenaOpponentList::RemoveFirstAndRefill()
{
    if (!m_entries.empty())
        m_entries.erase(m_entries.begin());
    if (m_entries.size() < RefillThreshold)
        Search();
}

void ArenaOpponentList::Search()
{
    SearchAsync().Forget();
}

double ArenaOpponentList::GetOwnRating() const
{
    return Player().Dungeons().GetDungeonRecord(m_eArena).GetValue(0);
}

Task<> ArenaOpponentList::SearchAsync()
{
    const int tier = GameUtil::GetTierIndex(GetOwnRating());
    if (tier <= 1) {
        m_entries.push_back(CreateBot());
        co_return;
    }
    if (m_bSearching)
        co_return;
    const SearchGuard guard(m_bSearching);

    const int gap = GameConstants::ArenaRatingWindow * (tier == GameConstants::TopTier ? 2 : 1);
    std::vector<Document> found = co_await Host().QueryOpponentsAsync(m_eArena, gap);
    for (int step = 1; step <= MaxRatingSteps && found.size() < EnoughCandidates; ++step)
        found = co_await Host().QueryOpponentsAsync(m_eArena, step * RatingStep);

    const std::string ownName = Player().Profile().GetNickName();
    for (std::size_t count = 0; count < MaxOpponents && !found.empty(); ++count) {
        const auto pick = found.begin() + Random::Get().NextInt(0, static_cast<int>(found.size()));
        ArenaUserEntry opponent;
        opponent.Parse(*pick, static_cast<std::int64_t>(GetOwnRating()));
        found.erase(pick);
        if (opponent.GetNickName() != ownName)
            m_entries.push_back(std::move(opponent));
    }
}

ArenaUserEntry ArenaOpponentList::CreateBot()
{
    constexpr int Spread = GameConstants::ArenaRatingWindow;
    const bool bGlobal = m_eArena == BattleType::ARENA_GLOBAL;
    ArenaUserEntry opponent;
    opponent.SetNickName(Tables().GetRandomNickName());
    const std::int64_t rating = static_cast<std::int64_t>(GetOwnRating()) + Random::Get().NextInt(-Spread, Spread);
    opponent.SetRating(std::max<std::int64_t>(rating, 0));

    // The player's own party, but with the main stats at 1: beginners should win.
    const int rounds = bGlobal ? GameConstants::ArenaDeckCount : 1;
    for (int round = 0; round < rounds; ++round) {
        const auto party = Host().GetTeam(bGlobal ? std::optional(round) : std::nullopt);
        ArenaUserEntry::Team& team = opponent.GetTeam(round);
        for (std::size_t slot = 0; slot < std::min(party.size(), team.size()); ++slot) {
            if (party[slot].GetCharId() == 0)
                continue;
            team[slot].SetCharId(party[slot].GetCharId());
            for (const StatType stat : EnumMembers<StatType>())
                team[slot].SetStat(stat, stat <= StatType::HP_RECOVER ? 1 : party[slot].GetStat(stat));
        }
    }
    return opponent;
}

} // namespace lantern
