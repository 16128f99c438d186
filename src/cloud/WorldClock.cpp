#include "cloud/WorldClock.h"

#include "cloud/Collections.h"

#include <chrono>

namespace lantern {

namespace {

using namespace std::chrono;

constexpr hours MaxJump{24};
constexpr hours MaxPause{35 * 24}; // some players come back once a month; longer pauses are another jump
constexpr std::int64_t RequiredHours = 24;

DocumentReference GetNotes()
{
    return {std::string(Collections::World), "Clock"};
}

UtcTime ReadTime(const Document& notes, std::string_view name)
{
    return UtcTime(seconds(notes.Get<std::int64_t>(name, 0)));
}

std::int64_t ToSeconds(UtcTime time)
{
    return floor<seconds>(time).time_since_epoch().count();
}

bool IsNear(const Document& notes, UtcTime now)
{
    return abs(now - ReadTime(notes, "Proven")) <= MaxJump;
}

} // namespace

bool IsClockTrusted(DocumentReader& documents, UtcTime now)
{
    return IsNear(documents.Get(GetNotes()).data, now);
}

void RecordClock(DocumentTransaction& documents, UtcTime now)
{
    const Document notes = documents.Get(GetNotes()).data;
    if (IsNear(notes, now))
        return TrustClock(documents, now);
    const UtcTime last = ReadTime(notes, "Seen");
    std::int64_t count = notes.Get<std::int64_t>("Hours", 0);
    if (now < last || now - last > MaxPause)
        count = 1;
    else if (floor<hours>(now) != floor<hours>(last))
        ++count;
    if (count >= RequiredHours)
        return TrustClock(documents, now);
    documents.Merge(GetNotes(), {{"Seen", ToSeconds(now)}, {"Hours", count}});
}

void TrustClock(DocumentTransaction& documents, UtcTime now)
{
    documents.Merge(GetNotes(), {{"Proven", ToSeconds(now)}, {"Seen", DeleteField}, {"Hours", DeleteField}});
}

} // namespace lantern
