// The summon screen ("gacha") for heroes and pets: banners, summon buttons, rewards of summon levels, and the pity
// counter, which guarantees a card of the top rarity.
#pragma once

#include "features/summon/screens/SummonUtil.h"
#include "ui/shared/RowList.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class SummonButtons;
class SummonPickUpRow;
class SummonSteps;

class UIPopupSummon : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();
    void Refresh() override;

    void OnClickTabMain(SummonType type); // heroes or pets
    Task<> OnClickSummon(int count);
    Task<> OnClickSummonAD();
    // The selected banner, whose counters summons raise.
    const SummonPickUpRow& GetTableSummonPickUpInfo() const { return *m_banner; }

private:
    SummonCollection& GetCollection() const { return GetSummons(m_eType); }
    void FindBanner();
    void ShowBanner(ListScroll scroll);
    void ShowSlots();
    void ShowSlot(int slot, const SummonPickUpRow& banner);
    void ShowLevel();
    void ShowCeiling();
    void StepBanner(int step);
    void ShowResults(SummonOutcome outcome);

    Task<> OnClickLevelReward();
    void OpenRates();
    void OpenLevelRewards();
    void OpenCeiling();

    SummonType m_eType = SummonType::CHAR;
    const SummonPickUpRow* m_banner = nullptr;
    TabBar m_tabs;
    SummonButtons* m_buttons = nullptr;
    SummonSteps* m_steps = nullptr;
    RowList<View> m_pageDots;
};

} // namespace lantern
