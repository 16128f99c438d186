#include "features/summon/screens/UIPopupCloverSummonResult.h"

#include "core/constants/Chance.h"
#include "core/constants/Party.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/ui/ListLayout.h"
#include "features/summon/screens/AutoDraw.h"
#include "features/summon/screens/CardReveal.h"
#include "features/summon/screens/CloverButtons.h"
#include "features/summon/screens/UIPopupSummonItem.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupCloverSummonResult);

namespace {

constexpr RevealEffects Effects = {
    {{}, {}, {}, {{0.88f, 0.57f, 1, 1}, 0.4f, 3, 15}, {{1, 0.82f, 0.48f, 1}, 0.6f, 4, 25}}};
constexpr double AutoDelay = 0.7;
constexpr size_t Columns = 3;
constexpr float Margin = 18;              // above the cards
constexpr float SingleRowMargin = 350;    // centres the row on the rays
constexpr Vec2 PortraitSize = {184, 184}; // fills the frame
constexpr Vec2 ItemSize = {126, 126};
constexpr float ItemY = 10; // above the amount

void ShowCard(const View& card, const RewardEntry& reward, int rarity)
{
    const GoodsType goods = reward.GetGoodsType();
    card.Find<Image>("Bg").SetSprite(GetRarityFrame(rarity));
    const GoodsLook look = FindGoodsLook(goods, reward.GetGoodsId());
    auto& icon = card.Find<Image>("Icon");
    icon.SetSprite(GetSprite(look.icon));
    icon.GetObject().SetSizeDelta(look.bPortrait ? PortraitSize : ItemSize);
    icon.GetObject().SetY(look.bPortrait ? 0 : ItemY);
    const std::string amount = goods == GoodsType::GOLD
                                   ? GameUtil::FormatBigNumber(static_cast<double>(reward.GetMaxCount()))
                                   : GameUtil::FormatThousands(reward.GetMaxCount());
    card.SetText("Text", "x" + amount);
    PlayReveal(card, std::min(rarity, GameConstants::TopRarity), Effects);
}

} // namespace

void UIPopupCloverSummonResult::OnCreate()
{
    m_buttons = &Find("Bottom").AddComponent<CloverButtons>();
    m_buttons->SetHandlers(
        [this] {
            SetAuto(false);
            DrawCloversByAdvert().Forget();
        },
        [this](int count) {
            if (m_bAuto && count == CloverButtons::MaxCount)
                return SetAuto(true); // the next automatic draw starts at once
            SetAuto(false);
            DrawClovers(count).Forget();
        });
    Find<Button>("Scroll View/Viewport/btnAuto").SetOnClick([this] { SetAuto(!m_bAuto); });
}

void UIPopupCloverSummonResult::Reset(const RewardList& rewards)
{
    int best = 0;
    for (size_t index = 0; index < CloverButtons::MaxCount; ++index) {
        SceneObject& card = Find(fmt::format("Scroll View/Viewport/Content/UIPopupCloverSummonItem ({})", index + 1));
        card.SetActive(index < rewards.size());
        if (index >= rewards.size())
            continue;
        const int rarity = Tables().GetCloverRow(rewards[index].GetRefId()).GetRarity();
        best = std::max(best, rarity);
        ShowCard(card.GetOrAddComponent<View>(), rewards[index], rarity);
    }
    auto& grid = *Find("Scroll View/Viewport/Content").GetComponent<ListLayout>();
    ListLayout::Arrangement arrangement = grid.GetArrangement();
    arrangement.margin = rewards.size() > Columns ? Margin : SingleRowMargin;
    grid.SetArrangement(arrangement);
    PlaySummonSound(best);
    Refresh();
    SetShown("Scroll View/Viewport/btnAuto", rewards.size() == CloverButtons::MaxCount);
    m_bWaiting = rewards.size() != CloverButtons::MaxCount;
    m_autoTime = AutoDelay;
}

void UIPopupCloverSummonResult::Refresh()
{
    m_buttons->Refresh();
    SetText("Scroll View/Viewport/Clover/Text",
            GameUtil::FormatThousands(Player().Profile().GetGoods(GoodsType::CLOVER_DROP)));
}

void UIPopupCloverSummonResult::OnClickEsc()
{
    SetAuto(false);
    UIPopupBase::OnClickEsc();
}

void UIPopupCloverSummonResult::SetAuto(bool bAuto)
{
    m_bAuto = bAuto;
    m_bWaiting = false;
    m_autoTime = 0;
    SetShown("Scroll View/Viewport/btnAuto/Check", bAuto);
}

void UIPopupCloverSummonResult::OnUpdate()
{
    if (!m_bAuto || m_bWaiting || !Player().IsLoaded()) // the session may have ended
        return;
    m_autoTime -= Clock::Get().GetDelta();
    if (m_autoTime > 0 || UIManager::Instance().IsBlocked())
        return;
    const double cost = CloverButtons::MaxCount * GameConstants::CloverDrawCost;
    if (Player().Profile().GetGoods(GoodsType::CLOVER_DROP) < cost) {
        SetAuto(false);
        return UIManager::Instance().ShowPopupOK(GetText(TextId::NotEnoughClovers));
    }
    m_bWaiting = true;
    RunAutoDraw(WeakRef(*this), DrawClovers(CloverButtons::MaxCount)).Forget();
}

} // namespace lantern
