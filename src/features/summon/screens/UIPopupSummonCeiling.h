// So many summons on a banner, and a hero or pet of the top rarity is certain. Here one takes it.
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
