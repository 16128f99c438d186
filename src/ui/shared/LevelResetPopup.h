// Base of the dialogs that reset a hero or pet to level 1, which refunds the cost of its levels for a fee in crystals.
#pragma once

#include "core/ScreenTypes.h"
#include "ui/shared/ResetPopup.h"

namespace lantern {

class SummonedCard;

class LevelResetPopup : public ResetPopup
{
public:
    void Reset();

protected:
    // `part` is what to save afterwards; the screen `owner` shows the level.
    LevelResetPopup(UserPart part, PopupId owner) : m_ePart(part), m_eOwner(owner) {}

    virtual SummonedCard& FindCard() const = 0;
    UpgradeResult DoReset() override;
    UserParts GetChangedParts() const override { return m_ePart; }
    void OnDone() override;

private:
    const UserPart m_ePart;
    const PopupId m_eOwner;
    SummonedCard* m_card = nullptr;
};

} // namespace lantern
