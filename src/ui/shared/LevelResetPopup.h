// Base of the dialogs that reset a hero or pet to level 1, which refunds the cost of its levels for a fee in crystals.
#pragma once

#include "ui/shared/ResetPopup.h"

namespace lantern {

class SummonedCard;

class LevelResetPopup : public ResetPopup
{
public:
    void Reset();

protected:
    virtual SummonedCard& FindCard() const = 0;
    UpgradeResult DoReset() override;

private:
    SummonedCard* m_card = nullptr;
};

} // namespace lantern
