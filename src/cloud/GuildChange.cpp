#include "cloud/GuildChange.h"

#include "cloud/GuildFields.h"
#include "core/GameDate.h"
#include "features/guild/GuildInfo.h"
#include "features/social/NameRules.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

GuildChange::GuildChange(const AccessContext& context, const DocumentChange& change)
    : context(context),
      collection(change.document.collection),
      name(change.document.id),
      after(context.documents.Get(change.document).data),
      before(after)
{
    for (const auto& [field, value] : change.after)
        before.Erase(field);
    for (const auto& [field, value] : change.before)
        before.Set(field, value);
    for (const Document* document : {&before, &after}) // joins or leaves with this change, or has asked to join
        for (const auto& [key, entry] : GetMembers(*document))
            if (IsOwnEntry(context, key))
                role = GuildRole::Applicant;
    for (const auto& [key, entry] : GetMembers(before))
        if (IsOwnEntry(context, key) && IsJoined(AsMap(&entry)))
            role = std::max(role, IsMaster(AsMap(&entry)) ? GuildRole::Master : GuildRole::Member);
}

Refusal GuildChange::RequireRole(GuildRole needed, std::string_view field) const
{
    constexpr std::string_view Roles[] = {"all players", "only members and applicants", "only members",
                                          "only the master", "no players"};
    return role >= needed ? Refusal() : fmt::format("{} can change \"{}\"", Roles[ToInt(needed)], ShortenName(field));
}

bool GuildChange::IsThisWeek(std::string_view ratingKey, std::chrono::minutes delay) const
{
    return ratingKey == GetRatingKey(GameUtil::GetWeekKey(0, context.now - delay)) ||
           ratingKey == GetRatingKey(GameUtil::GetWeekKey(0, context.now + ClockTolerance));
}

bool GuildChange::IsInFuture(std::int64_t seconds) const
{
    return seconds > GameUtil::GetServerTimeSeconds(context.now + ClockTolerance);
}

bool IsOwnEntry(const AccessContext& context, std::string_view key)
{
    return !context.user.empty() && key.starts_with(context.user + "_");
}

std::vector<Difference> Compare(const Document& before, const Document& after)
{
    std::vector<Difference> differences;
    for (const auto& [name, value] : after)
        if (const Value* old = before.Find(name); !old || *old != value)
            differences.push_back({name, old, &value});
    for (const auto& [name, value] : before)
        if (!after.Has(name))
            differences.push_back({name, &value, nullptr});
    return differences;
}

Refusal CheckFieldSchema(const Difference& field, std::span<const FieldSchema> schema)
{
    return field.after ? CheckSchema({{std::string(field.name), *field.after}}, schema) : Refusal();
}

} // namespace lantern
