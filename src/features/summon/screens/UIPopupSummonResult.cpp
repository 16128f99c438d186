#include "features/summon/screens/UIPopupSummonResult.h"

#include "core/GameConstants.h"
#include "core/GameNumber.h"
#include "engine/device/Clock.h"
#include "features/summon/screens/SummonButtons.h"
#include "features/summon/screens/UIPopupSummon.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupSummonResult);

namespace {

constexpr double ShortRest = 0.7;
constexpr double LongRest = 2; // there is something to look at

} // namespace

void UIPopupSummonResult::OnCreate()
{
    m_cards.Create(*this, "Scroll View/Viewport/Content/UIPopupSummonItem",
                   {.columns = 5, .pitch = 205, .margin = 20, .scrollTime = 0});
    m_buttons = &Find("Bottom").AddComponent<SummonButtons>();
    m_buttons->SetHandlers([this] { ResummonByAdvert(); },
                           [this](int count) {
                               SetAuto(false);
                               Resummon(count);
                           });
    Bind("btnAuto", &UIPopupSummonResult::ToggleAuto);
}

void UIPopupSummonResult::Reset(const SummonOutcome& outcome)
{
    int best = 0;
    m_cards.Fill(outcome.result.entries, [&](UIPopupSummonItem& card, const SummonResultEntry& entry) {
        card.Reset(GetSummonGoods(outcome.type), entry.GetId(), entry.GetCount(), true);
        best = std::max(best, card.GetRarity());
    });
    PlaySummonSound(best);
    m_buttons->Refresh(GetSummons(outcome.type));

    SetShown("btnAuto", !outcome.bAdvert);
    if (outcome.bAdvert)
        return SetAuto(false);
    m_nSummonCount = outcome.count;
    m_bWaiting = false;
    m_autoTime = best >= GameConstants::TopRarity ? LongRest : ShortRest;
    SetText("btnAuto/Text", fmt::format("{}\n{}", GameUtil::Format(GetText(TextId::SummonCount), m_nSummonCount),
                                        GetText(TextId::AutoSummon)));
    SetShown("btnAuto/Check", m_bAuto);
}

void UIPopupSummonResult::OnClickEsc()
{
    SetAuto(false);
    UIPopupBase::OnClickEsc();
}

// --- again ---

void UIPopupSummonResult::Resummon(int count)
{
    if (auto* screen = Opened<UIPopupSummon>())
        screen->OnClickSummon(count).Forget();
}

void UIPopupSummonResult::ResummonByAdvert()
{
    SetAuto(false);
    if (auto* screen = Opened<UIPopupSummon>())
        screen->OnClickSummonAD().Forget();
}

void UIPopupSummonResult::ToggleAuto()
{
    SetAuto(!m_bAuto);
    m_autoTime = 0;
}

void UIPopupSummonResult::SetAuto(bool bAuto)
{
    m_bAuto = bAuto;
    m_bWaiting = false;
    SetShown("btnAuto/Check", bAuto);
}

void UIPopupSummonResult::OnUpdate()
{
    if (!m_bAuto || m_bWaiting)
        return;
    m_autoTime -= Clock::Get().GetDelta();
    if (m_autoTime > 0 || UIManager::Instance().IsBlocked())
        return;
    const double cost = m_nSummonCount * SummonCollection::CrystalsPerSummon;
    if (Player().Profile().GetGoods(GoodsType::CRYSTAL) < cost) {
        SetAuto(false);
        return UIManager::Instance().ShowPopupOK(GetText(TextId::NotEnoughCrystals));
    }
    m_bWaiting = true;
    Resummon(m_nSummonCount);
}

} // namespace lantern
