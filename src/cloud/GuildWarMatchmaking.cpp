/*
 * Decides which guilds can meet in a war and builds the day's entry for the chosen one. MakeQuery
 * looks for guilds around a rating, BuildWarDay turns the enemy's joined members into defenders,
 * and IsValidWarOpponent checks a pairing against the ratings in the documents. All of them choose
 * the rating's week through GetRatingWeek, so they must be given the same time to agree.
 */
#include "cloud/GuildWarMatchmaking.h"

#include "cloud/GuildFields.h"
#include "core/GameDate.h"
#include "features/guild/GuildInfo.h"
#include "features/guild/GuildWarOpponent.h"
#include "player/shared/DocumentFields.h"

#include <cstdlib>

namespace lantern {

namespace {

constexpr int FullHp = 100;

std::string GetRatingField(UtcTime now)
{
    return GetRatingKey(GameUtil::GetWeekKey(GuildWarMatchmaking::GetRatingWeek(now), now));
}

} // namespace

// Early in the week guilds have no rating yet: until Wednesday the last week's counts.
int GuildWarMatchmaking::GetRatingWeek(UtcTime now)
{
    const int day = GameUtil::GetServerDayOfWeek(now);
    // Days 1 to 3 give 1, the last week; day 0 and those from 4 on give 0, the current week.
    return day >= 1 && day <= 3 ? 1 : 0;
}

DocumentQuery GuildWarMatchmaking::MakeQuery(std::string collection, std::int64_t rating, std::int64_t gap, UtcTime now)
{
    return DocumentQuery(std::move(collection), GetRatingField(now) + "." + GuildField::Rating)
        .Above(rating - gap)
        .Below(rating + gap);
}

Document BuildWarDay(const Document& enemy, UtcTime now)
{
    GuildInfo guild;
    guild.Load(enemy);
    std::vector<GuildWarMember> defenders;
    for (const GuildMember& member : guild.GetMembers()) {
        if (!member.IsJoined())
            continue;
        GuildWarMember& defender = defenders.emplace_back();
        static_cast<PublicProfile&>(defender) = member;
        const Document& entry = GetMember(enemy, member.GetMemberKey());
        // In a member's entry the week's field is the number itself, while for the guild it is a
        // map that contains the rating.
        defender.SetRating(entry.Get<std::int64_t>(GetRatingField(now), 0));
        defender.SetHp(FullHp);
    }
    // Without joined members there is nobody to fight; the empty result tells FindOpponentAsync to
    // try another guild.
    if (defenders.empty())
        return {};
    GuildWarOpponent opponent;
    opponent.SetDefenders(std::move(defenders));
    Document day{{GuildWarField::Opponent, guild.GetGuildName()}, {GuildWarField::MarkIndex, guild.GetMarkIndex()}};
    for (GuildWarMember& defender : opponent.GetMembers()) {
        DocumentFields fields =
            DocumentFields::Writer(day.Map(GuildWarField::Defenders).Map(std::to_string(defender.GetNodeIndex())));
        defender.VisitFields(fields);
    }
    return day;
}

bool IsValidWarOpponent(DocumentReader& documents, const DocumentReference& guild, const DocumentReference& other,
                        UtcTime now)
{
    const std::string field = GetRatingField(now);
    const auto getRating = [&](const DocumentReference& document) {
        return documents.Get(document, {field}).data.GetMap(field).Get<std::int64_t>(GuildField::Rating, -1);
    };
    const std::int64_t rating = getRating(guild);
    const std::int64_t otherRating = getRating(other);
    const std::int64_t distance = std::abs(otherRating - rating);
    // A guild without a rating for that week reads as -1 and is refused.
    if (other == guild || otherRating < 0 ||
        distance >= GuildWarMatchmaking::RatingStep * GuildWarMatchmaking::MaxRatingSteps)
        return false;
    // The search goes on to this distance only when it has found too few guilds before.
    const std::int64_t searched = distance / GuildWarMatchmaking::RatingStep * GuildWarMatchmaking::RatingStep;
    // Example with a step of 100: a distance of 250 gives 200, so the pairing holds only if fewer
    // than EnoughCandidates guilds lie within 200. Below 100 it gives 0, and no query is needed.
    return searched == 0 || documents
                                    .Query(GuildWarMatchmaking::MakeQuery(guild.collection, rating, searched, now)
                                               .Limit(GuildWarMatchmaking::EnoughCandidates)
                                               .Select({"-"}))
                                    .size() < GuildWarMatchmaking::EnoughCandidates;
}

} // namespace lantern
