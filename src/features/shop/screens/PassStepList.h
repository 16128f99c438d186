// The ladder of a pass: its steps with a free and a paid gift each, the button that buys the paid ones, and the button
// that claims everything. It drives these parts of any screen that has them:
//
//     m_ladder = &GetObject().GetOrAddComponent<PassStepList>();
//     m_steps->Reset(PassType::ATTEND, ListScroll::ToStart);
#pragma once

#include "engine/async/Task.h"
#include "features/shop/EventPassProgress.h"
#include "ui/shared/RowList.h"
#include "ui/View.h"

namespace lantern {

// One step. Its gifts are taken in their order.
class UIPopupPassList : public View
{
public:
    void Reset(const PassItemState& step, int number);

private:
    void ShowGift(std::string_view path, const PassItemState& step, int number, bool bFree);
    Task<> ReceiveAsync(const PassItemState& step, int number, bool bFree);
};

class PassStepList : public View
{
public:
    // ToStart: the list stands at the step that the player has reached.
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
