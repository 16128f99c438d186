// The steps of a reward pass with their free and paid rewards, the button to buy the pass, and the button to claim
// everything. Can be added to any screen or page whose layout has these parts:
//
//     GetObject().GetOrAddComponent<PassStepList>().Reset(PassType::ATTEND, ListScroll::ToStart);
#pragma once

#include "engine/async/Task.h"
#include "features/shop/EventPassProgress.h"
#include "ui/shared/RowList.h"
#include "ui/View.h"

namespace lantern {

// One step.
class UIPopupPassList : public View
{
public:
    void Reset(const PassItemState& step, int number);

private:
    void ShowReward(std::string_view path, const PassItemState& step, int number, bool bFree);
    Task<> ReceiveAsync(const PassItemState& step, int number, bool bFree);
};

class PassStepList : public View
{
public:
    // ToStart: scrolls to the last step that the player has reached.
    void Reset(PassType pass, ListScroll scroll);

    void OnCreate() override;

private:
    void ShowProduct(bool bBought);
    void OnClickBuy();
    Task<> OnClickAll();

    PassType m_ePassType = PassType::NONE;
    RowList<UIPopupPassList> m_steps;
};

} // namespace lantern
