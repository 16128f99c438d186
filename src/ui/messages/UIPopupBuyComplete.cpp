#include "ui/messages/UIPopupBuyComplete.h"

#include "ui/ScreenClasses.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/SoundService.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupBuyComplete);

namespace {

constexpr int Columns = 4;
constexpr int FlyingIcons = 8; // for each reward with a counter
constexpr float RowHeight = 200;
constexpr float MaxViewLength = 770;
constexpr float DefaultViewLength = 420; // title and button move apart for longer ones
constexpr float TitleDistance = 107;     // from the view's edge
constexpr float ButtonDistance = 120;

} // namespace

void UIPopupBuyComplete::OnCreate()
{
    m_items.Create(*this, "Scroll View/Viewport/Content/UIGoodsItem",
                   {.columns = Columns, .pitch = RowHeight, .minLength = RowHeight, .scrollTime = 0});
}

void UIPopupBuyComplete::Reset(const RewardList& rewards)
{
    SoundService::Instance().PlaySound(SoundId::UI_REWARD);
    const int count = std::max(static_cast<int>(rewards.size()), 1);
    const auto rows = static_cast<float>((count + Columns - 1) / Columns);
    SceneObject& view = Find("Scroll View");
    const float length = std::min(MaxViewLength, rows * RowHeight + 20);
    view.SetSizeDelta({1000, length});
    const float reach = std::max(length, DefaultViewLength) / 2;
    Find("Title").SetY(view.GetPosition().y + reach + TitleDistance);
    Find("Esc").SetY(view.GetPosition().y - reach - ButtonDistance);
    m_items.Fill(rewards, [](UIGoodsItem& item, const RewardEntry& reward) { item.Reset(reward); });
    m_rewards = rewards;
}

void UIPopupBuyComplete::OnClickEsc()
{
    for (size_t i = 0; i < m_rewards.size(); ++i)
        FlyToCounter(m_rewards[i].GetGoodsType(), m_items.GetRow(i).GetObject().GetCanvasPosition(), FlyingIcons);
    UIPopupBase::OnClickEsc();
}

} // namespace lantern
