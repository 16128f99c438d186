// Rewards for every hundred stages.
#pragma once

#include "player/shared/IndexRecord.h"

namespace lantern {

class StageDropProgress : public IndexRecord
{
public:
    using IndexRecord::IndexRecord;

    int GetTarget() const { return GetIndex() * 100 + 100; } // best stage that the next reward takes
    bool IsRewardReady() const;
    int GetDropAmount() const;
};

} // namespace lantern
