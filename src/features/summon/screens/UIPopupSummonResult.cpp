#include "features/summon/screens/UIPopupSummonResult.h"

#include "core/constants/Party.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "features/summon/screens/AutoDraw.h"
#include "features/summon/screens/SummonButtons.h"
#include "features/summon/screens/UIPopupSummon.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <array>
#include <utility>

namespace lantern {

LANTERN_SCREEN(UIPopupSummonResult);

namespace {

constexpr double ShortAutoDelay = 0.7;
constexpr double LongAutoDelay = 2; // with a card of the top rarity

// The lanterns of a draw light up within about this time, with an extra pause before the first one of a high rarity.
constexpr double LightingSeconds = 0.5;
constexpr double MaxStep = 0.1;
constexpr std::array RarityPauses = {0.0, 0.0, 0.0, 0.08, 0.16}; // by rarity
constexpr double AllLitPause = 0.1;
constexpr double RepeatSeconds = 20; // a summon within this time of the previous one has shorter pauses
constexpr double RepeatFactor = 0.45;

} // namespace

void UIPopupSummonResult::OnCreate()
{
    m_cards.Create(*this, "Scroll View/Viewport/Content/UIPopupSummonItem",
                   {.columns = 5, .pitch = 205, .margin = 68, .scrollTime = 0, .freeAbove = 0.28f});
    Bind("Skip", &UIPopupSummonResult::SkipLighting);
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
    const auto show = [&](UIPopupSummonItem& card, const SummonResultEntry& entry) {
        card.Reset(GetSummonGoods(outcome.type), entry.GetId(), entry.GetCount(), m_bAuto);
        if (std::ranges::find(outcome.result.firstIds, entry.GetId()) != outcome.result.firstIds.end())
            card.MarkNew();
        best = std::max(best, card.GetRarity());
    };
    m_cards.Fill(outcome.result.entries, show,
                 m_bAuto ? ListScroll::Keep : ListScroll::ToStart); // no scrolling between automatic summons
    m_cards.ScrollTo(0, 0);
    PlaySummonSound(best);
    m_lighting.Stop();
    SetShown("Skip", !m_bAuto); // automatic summons show their results at once
    if (!m_bAuto)
        LightLanterns();
    m_eType = outcome.type;
    Refresh();

    SetShown("btnAuto", !outcome.bAdvert);
    if (outcome.bAdvert)
        return SetAuto(false);
    m_nSummonCount = outcome.count;
    m_bWaiting = false;
    m_autoTime = best >= GameConstants::TopRarity ? LongAutoDelay : ShortAutoDelay;
    SetText("btnAuto/Text", fmt::format("{}\n{}", GameUtil::Format(GetText(TextId::SummonCount), m_nSummonCount),
                                        GetText(TextId::AutoSummon)));
    SetShown("btnAuto/Check", m_bAuto);
}

void UIPopupSummonResult::Refresh()
{
    m_buttons->Refresh(GetSummons(m_eType));
}

void UIPopupSummonResult::OnClickEsc()
{
    SetAuto(false);
    UIPopupBase::OnClickEsc();
}

// --- lanterns ---

// Lights the lanterns from the last card to the first, so that the best ones come last. Then all open together.
void UIPopupSummonResult::LightLanterns()
{
    const double now = Clock::Get().GetTime();
    const double factor = now - std::exchange(m_resultTime, now) < RepeatSeconds ? RepeatFactor : 1;
    const size_t count = m_cards.GetCount();
    const double step = std::min(MaxStep, LightingSeconds / static_cast<double>(std::max<size_t>(count, 1)));
    for (size_t i = 0; i < count; ++i)
        m_cards.GetRow(i).Close();
    m_lighting = StartRoutine(GetObject().GetShownScope(), [this, count, step, factor, next = now]() mutable -> Task<> {
        int best = 0;
        for (size_t i = count; i > 0; --i) {
            const UIPopupSummonItem& card = m_cards.GetRow(i - 1);
            const bool bBetter = card.GetRarity() > std::exchange(best, std::max(best, card.GetRarity()));
            next += (step + (bBetter ? RarityPauses.at(card.GetRarity()) : 0)) * factor;
            if (next > Clock::Get().GetTime()) // several may light up in a frame
                co_await Delay(next - Clock::Get().GetTime());
            card.LightUp();
            SoundService::Instance().PlaySound(SoundId::UI_ROULETTE1);
        }
        co_await Delay(AllLitPause * factor);
        OpenLanterns();
    });
}

void UIPopupSummonResult::SkipLighting()
{
    m_lighting.Stop();
    OpenLanterns();
}

void UIPopupSummonResult::OpenLanterns()
{
    SetShown("Skip", false);
    for (size_t i = 0; i < m_cards.GetCount(); ++i)
        m_cards.GetRow(i).Open();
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
    if (!m_bAuto || m_bWaiting || !Player().IsLoaded()) // the session may have ended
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
    if (auto* screen = Opened<UIPopupSummon>())
        RunAutoDraw(WeakRef(*this), screen->OnClickSummon(m_nSummonCount)).Forget();
}

} // namespace lantern
