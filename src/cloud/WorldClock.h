// What a world knows of time. Its clock is that of the machine that keeps it, and one morning that one may be wrong by
// weeks. Rankings follow any clock, since they are drawn up anew. What can't be taken back, such as clearing away old
// ratings or passing a guild on, waits until the time is proven: it is no more than a day away from what was proven
// before, or games have been seen in 24 different hours of it, or an operator says that it is right.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/DocumentTransaction.h"

namespace lantern {

bool IsClockTrusted(DocumentReader& documents, UtcTime now);

void RecordClock(DocumentTransaction& documents, UtcTime now); // every ten minutes while the world is in use
void TrustClock(DocumentTransaction& documents, UtcTime now);

} // namespace lantern
