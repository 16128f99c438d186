// A change of a guild document for the access rules: the document before and after, and the role of the player who
// makes the change.
#pragma once

#include "cloud/DocumentSchema.h"
#include "engine/documents/DocumentRules.h"

#include <chrono>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace lantern {

// A player's role in a guild, from the fewest rights to the most. WorldOnly: a requirement that no player meets.
enum class GuildRole
{
    Outsider,
    Applicant,
    Member,
    Master,
    WorldOnly
};

struct GuildChange
{
    static constexpr std::chrono::minutes ClockTolerance{1}; // between client and world
    // Between a change in the client and its write.
    static constexpr std::chrono::minutes MaxWriteDelay = std::chrono::hours(1);

    GuildChange(const AccessContext& context, const DocumentChange& change);

    Refusal RequireRole(GuildRole needed, std::string_view field) const;
    // Delayed writes of the last week are accepted, too.
    bool IsThisWeek(std::string_view ratingKey, std::chrono::minutes delay = MaxWriteDelay) const;
    bool IsInFuture(std::int64_t seconds) const; // by the world's clock

    const AccessContext& context;
    std::string_view collection;
    std::string_view name;
    Document after;
    Document before;
    GuildRole role = GuildRole::Outsider;
};

// A player has an entry for each server, with the key "ID_SERVER".
bool IsOwnEntry(const AccessContext& context, std::string_view key);

// A field that differs between two versions of a map.
struct Difference
{
    std::string_view name;
    const Value* before; // none when it is new
    const Value* after;  // none when it is gone
};

std::vector<Difference> Compare(const Document& before, const Document& after);
Refusal CheckFieldSchema(const Difference& field, std::span<const FieldSchema> schema);

} // namespace lantern
