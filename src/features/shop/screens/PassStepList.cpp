/*
 * Draws a reward pass as a product header and a scrolling list of steps, and claims its rewards.
 * Reset remembers the pass, fills the rows and updates the claim marks. Each row shows a free and
 * a paid slot, and a tap goes through ReceiveAsync. Single and bulk claims both take their rewards
 * from EventPassProgress and hand them to ClaimAsync.
 */
#include "features/shop/screens/PassStepList.h"

#include "cloud/CloudStoreService.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/shop/screens/ProductTexts.h"
#include "features/shop/screens/PurchaseManager.h"
#include "features/shop/screens/StorePrice.h"
#include "tables/TableManager.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr float RowGap = 12;

std::string FormatGoal(const PassLevelRow& step)
{
    const PassType pass = step.GetType();
    const int goal = step.GetValue();
    // The tests build on each other and on the enum order: whatever gets past this one and is at
    // most STAGE10 is treated as a stage pass.
    if (pass <= PassType::LEVEL10)
        return fmt::format("Lv.{}", goal);
    if (pass <= PassType::STAGE10)
        return fmt::format("STAGE {}", goal);
    if (pass == PassType::DICE || pass == PassType::ROULETTE)
        return std::to_string(goal);
    // Day goals count from 0, so a goal of 0 is shown as day 1.
    if (pass == PassType::SEVENDAY || pass == PassType::ATTEND)
        return GameUtil::Format(GetText(TextId::PassDay), goal + 1);
    return GameUtil::Format(GetText(pass == PassType::REPEAT_EVENT ? TextId::PassAmountSpent : TextId::StageNumber),
                            goal);
}

// Steps that stay visible above the last one that was reached.
int GetStepsBefore(PassType pass)
{
    return pass <= PassType::STAGE10 ? 2 : 1;
}

EventPassProgress& Passes()
{
    return Player().PassProgress();
}

} // namespace

// --- one step ---

void UIPopupPassList::Reset(const PassItemState& step, int number)
{
    SetText("TextName", FormatGoal(step.GetRow()));
    ShowReward("ItemFree", step, number, true);
    ShowReward("ItemPass", step, number, false);
}

void UIPopupPassList::ShowReward(std::string_view path, const PassItemState& step, int number, bool bFree)
{
    const RewardList& rewards = bFree ? step.GetRow().GetFreeRewards() : step.GetRow().GetPassRewards();
    SceneObject& slot = Find(path);
    slot.SetActive(!rewards.empty());
    if (rewards.empty())
        return;
    // Free rewards are never locked. A slot is dimmed when it is locked, not reached or already
    // received, and the claim dot shows in exactly the remaining case.
    const bool bLocked = !bFree && !Passes().IsBought(step.GetPassType());
    const bool bReached = Passes().GetPassProgress(step.GetPassType()) >= step.GetRow().GetValue();
    const bool bReceived = !bLocked && bReached && step.IsReceived(bFree);
    const auto show = [&](SceneObject& item, const RewardEntry& reward) -> UIGoodsItem& {
        UIGoodsItem& shown = item.GetOrAddComponent<UIGoodsItem>();
        shown.Reset(reward);
        shown.SetShown("Dimmed", bLocked || !bReached || bReceived);
        return shown;
    };
    SceneObject& second = Find(fmt::format("{}2", path));
    second.SetActive(rewards.size() > 1);
    // A slot draws two rewards at most, but claiming pays the whole list.
    if (rewards.size() > 1)
        show(second, rewards[1]);
    UIGoodsItem& first = show(slot, rewards.front());
    first.SetShown("Lock", bLocked);
    first.SetShown("Check", bReceived);
    first.SetShown("Noti", !bLocked && bReached && !bReceived);
    // Holds a reference to the step inside EventPassProgress. Its Init rebuilds those steps, so
    // the rows must be filled again before they are tapped after that.
    first.SetOnClick([this, &step, number, bFree] { ReceiveAsync(step, number, bFree); });
}

// Receive would refuse the same cases with an empty list; the checks here tell the player why. An
// unreceived step that passes the last one has exactly as many claimed steps as its number, which
// is what Receive demands.
Task<> UIPopupPassList::ReceiveAsync(const PassItemState& step, int number, bool bFree)
{
    const PassType pass = step.GetPassType();
    if (Passes().GetPassProgress(pass) < step.GetRow().GetValue())
        co_return ShowMessage(TextId::NotReachedYet);
    if (!bFree && !Passes().IsBought(pass))
        co_return ShowMessage(TextId::PassNeeded);
    if (step.IsReceived(bFree))
        co_return ShowMessage(TextId::AlreadyReceived);
    if (Passes().CountClaimedSteps(pass, bFree) < number)
        co_return ShowMessage(TextId::ClaimEarlierFirst);
    co_await ClaimAsync(Passes().Receive(pass, number, bFree), RewardAddType::USER_PASS);
}

// --- all of them ---

void PassStepList::OnCreate()
{
    constexpr std::string_view Template = "Scroll View/Viewport/Content/List";
    // The row distance comes from the template's own height: a height of 100 gives a pitch of 112.
    m_steps.Create(*this, Template, {.pitch = Find(Template).GetSize().y + RowGap, .margin = 10, .scrollTime = 0});
    Bind("Title/btnBuy", &PassStepList::OnClickBuy);
    Bind("btnAll", &PassStepList::OnClickAll);
}

void PassStepList::Reset(PassType pass, ListScroll scroll)
{
    // Set first because ShowProduct and the button handlers read it.
    m_ePassType = pass;
    ShowProduct(Passes().IsBought(pass));
    const EventPassProgress::Steps& steps = Passes().GetSteps(pass);
    // Always keeps the scroll position while filling, since ToStart is handled below and aims at
    // the player's progress, not at the top.
    m_steps.FillCount(
        steps.size(), [&](UIPopupPassList& row, size_t number) { row.Reset(steps[number], static_cast<int>(number)); },
        ListScroll::Keep);
    if (scroll == ListScroll::ToStart) {
        const std::int64_t progress = Passes().GetPassProgress(pass);
        const auto reached = std::ranges::count_if(
            steps, [progress](const PassItemState& step) { return step.GetRow().GetValue() <= progress; });
        // With 8 steps reached in a level pass, 8 - 1 - 2 scrolls to index 5, so the last reached
        // step, index 7, has two above it. With none reached the result is -3, and it must be
        // raised to 0 before the cast to an unsigned type.
        m_steps.ScrollTo(static_cast<size_t>(std::max<std::int64_t>(0, reached - 1 - GetStepsBefore(pass))), 0);
    }
    const bool bClaimable = Passes().HasClaimableStep(pass);
    SetShown("btnAll/Noti", bClaimable);
    SetShown("btnAllDimmed", !bClaimable);
    Player().Host().RefreshDots();
}

void PassStepList::ShowProduct(bool bBought)
{
    // The hint is optional: a layout without it is accepted.
    if (SceneObject* hint = GetObject().Find("TextDesc"))
        hint->SetActive(!bBought);
    // A pass without a shop product hides the buy button and the value label, and the rest is
    // skipped because it reads the product.
    const ShopProductRow* product = Tables().GetShopProduct(ToInt(m_ePassType));
    SetShown("Title/btnBuy", product);
    SetShown("Title/Value", product && product->GetExtraValue() > 0);
    if (!product)
        return;
    StorePrice& price = Find("Title/btnBuy/Text").GetOrAddComponent<StorePrice>();
    if (bBought)
        price.Reset(GetText(TextId::Obtained));
    else
        price.Reset(*product);
    SetShown("Title/btnBuy/Mileage", !bBought);
    SetText("Title/btnBuy/Mileage/Text", "+" + GameUtil::FormatThousands(product->GetMileage()));
    SetText("Title/btnBuy/TextLimit", FormatPurchaseLimit(*product));
    SetText("Title/Value/TextValue", fmt::format("{}%", product->GetExtraValue()));
}

void PassStepList::OnClickBuy()
{
    if (Passes().IsBought(m_ePassType))
        ShowMessage(TextId::PassAlreadyOwned);
    else
        PurchaseManager::Instance().Buy(ToInt(m_ePassType));
}

Task<> PassStepList::OnClickAll()
{
    // Paid rewards are included only if the pass is bought, because ReceiveAll applies the checks
    // of Receive to every step.
    co_await ClaimAsync(Passes().ReceiveAll(m_ePassType), RewardAddType::USER_PASS);
}

} // namespace lantern
