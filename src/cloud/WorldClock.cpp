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

// Different hours of use until now, in which the clock has run steadily.
std::int64_t CountHours(const Document& notes, UtcTime now)
{
    const UtcTime last = ReadTime(notes, "Seen");
    if (now < last || now - last > MaxPause)
        return 1;
    return notes.Get<std::int64_t>("Hours", 0) + (floor<hours>(now) != floor<hours>(last) ? 1 : 0);
}

bool IsTrusted(const Document& notes, UtcTime now)
{
    return abs(now - ReadTime(notes, "Proven")) <= MaxJump || CountHours(notes, now) >= RequiredHours;
}

} // namespace

bool IsClockTrusted(DocumentReader& documents, UtcTime now)
{
    return IsTrusted(documents.Get(GetNotes()).data, now);
}

void RecordClock(DocumentTransaction& documents, UtcTime now)
{
    const Document notes = documents.Get(GetNotes()).data;
    if (IsTrusted(notes, now))
        return TrustClock(documents, now);
    documents.Merge(GetNotes(), {{"Seen", ToSeconds(now)}, {"Hours", CountHours(notes, now)}});
}

void TrustClock(DocumentTransaction& documents, UtcTime now)
{
    documents.Merge(GetNotes(), {{"Proven", ToSeconds(now)}, {"Seen", DeleteField}, {"Hours", DeleteField}});
}

} // namespace lantern
