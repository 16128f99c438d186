// Pity of a summon banner: after a fixed number of summons, the player can claim a hero or pet of the top rarity.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class SummonPickUpRow;

class UIPopupSummonCeiling : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(const SummonPickUpRow& banner);
    void Refresh() override;

private:
    Task<> OnClickReceive();

    const SummonPickUpRow* m_banner = nullptr;
};

} // namespace lantern
