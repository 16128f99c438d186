// Guards a world against a wrong system clock. Rankings are recomputed, so any time will do for them. What can't be
// undone, such as deleting old ratings or replacing a guild's master, needs a trusted time.
//
// A time is trusted within a day of the last trusted one. After a larger jump, the clock must first run steadily
// through 24 different hours of use, or an operator confirms it.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/DocumentTransaction.h"

namespace lantern {

bool IsClockTrusted(DocumentReader& documents, UtcTime now);

void RecordClock(DocumentTransaction& documents, UtcTime now); // every ten minutes while the world is in use
void TrustClock(DocumentTransaction& documents, UtcTime now);  // confirms this time

} // namespace lantern
