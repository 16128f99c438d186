// A hero back to level 1, for what its levels have cost.
#pragma once

#include "ui/pieces/ResetPopup.h"

namespace lantern {

class OwnedCharacter;

class UIPopupCharLevelReset : public ResetPopup
{
public:
    void OnCreate() override;
    void Reset(OwnedCharacter& hero);

protected:
    UpgradeResult DoReset() override;
    UserParts GetChangedParts() const override { return UserPart::CHARACTERS; }
    void OnDone() override;

private:
    OwnedCharacter* m_hero = nullptr;
};

} // namespace lantern
