// Milestone rewards for every hundred stages.
#pragma once

#include "player/shared/IndexRecord.h"

namespace lantern {

class StageDropProgress : public IndexRecord
{
public:
    using IndexRecord::IndexRecord;

    int GetTarget() const { return GetIndex() * 100 + 100; } // best stage for the next reward
    bool IsRewardReady() const;
    int GetDropAmount() const;
};

} // namespace lantern
