/*
 * Runs a popup with two rows of tabs, one for level passes and one for stage passes, where one
 * pass at a time is selected. A tab press reaches Select, which stores the pass in m_ePassType,
 * clears the other row and calls Show to fill the texts, marks and step list. Reset picks the tier
 * to start with, while Refresh redraws without moving the lists. LayOutTabs works out from the
 * player's progress how many tabs each row shows.
 */
#include "features/shop/screens/UIPopupPass.h"

#include "core/constants/Events.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupPass);

namespace {

constexpr int Tiers = GameConstants::PassTabCount;
constexpr int NoTier = -1; // the selected pass is in the other row of tabs
constexpr int TierLength = 400;
constexpr int MinTiers = 3;
constexpr float TabPitch = 200;
constexpr float TabMargin = 20;
constexpr float TabBefore = 60; // width of the previous tab that stays visible

// Adds the tier to the first pass of a row, so the PassType values of a row must be consecutive.
PassType GetTier(PassType first, int tier)
{
    return static_cast<PassType>(ToInt(first) + tier);
}

// The crystals of a whole pass, in ten thousands.
int GetCrystals(int tier)
{
    return tier == 0 ? 4 : tier < 3 ? 13 : 26;
}

} // namespace

void UIPopupPass::OnCreate()
{
    m_levels.Create(*this, Tiers, {.button = "TabLevel/Scroll View/Viewport/Content/Tab ({})"},
                    [this](int tier) { Select(PassType::LEVEL1, tier); });
    m_stages.Create(*this, Tiers, {.button = "TabStage/Scroll View/Viewport/Content/Tab ({})"},
                    [this](int tier) { Select(PassType::STAGE1, tier); });
}

// Starts on the first level tier that has a step to claim. With none, it takes the tier the player
// is in: progress 1000 gives 1000 / 400 = 2, the third tab, and high progress stops at the last
// tab.
void UIPopupPass::Reset()
{
    const EventPassProgress& passes = Player().PassProgress();
    int tier = 0;
    while (tier < Tiers && !passes.HasClaimableStep(GetTier(PassType::LEVEL1, tier)))
        ++tier;
    if (tier == Tiers)
        tier =
            static_cast<int>(std::min<std::int64_t>(passes.GetPassProgress(PassType::LEVEL1) / TierLength, Tiers - 1));
    // Must come before LayOutTabs, which scrolls to the pass that Select stores.
    m_levels.Select(tier);
    LayOutTabs(ListScroll::ToStart);
}

void UIPopupPass::Refresh()
{
    Show(ListScroll::Keep);
    LayOutTabs(ListScroll::Keep);
}

void UIPopupPass::Select(PassType first, int tier)
{
    // Clearing a row passes NoTier, which must not change the pass or clear the row just chosen.
    if (tier == NoTier)
        return;
    m_ePassType = GetTier(first, tier);
    (first == PassType::LEVEL1 ? m_stages : m_levels).Select(NoTier);
    Show(ListScroll::ToStart);
}

void UIPopupPass::Show(ListScroll scroll)
{
    const EventPassProgress& passes = Player().PassProgress();
    const bool bStage = m_ePassType >= PassType::STAGE1;
    for (int tier = 0; tier < Tiers; ++tier)
        for (const auto& [tabs, first] : {std::pair(&m_levels, PassType::LEVEL1), {&m_stages, PassType::STAGE1}}) {
            tabs->SetLabel(tier, GetText(ToInt(GetTier(first, tier))));
            tabs->SetNoti(tier, passes.HasClaimableStep(GetTier(first, tier)));
        }

    const PassType first = bStage ? PassType::STAGE1 : PassType::LEVEL1;
    SetText("Title/TextTitle", GetText(bStage ? TextId::StagePass : TextId::LevelPass));
    SetText("Title/TextDesc",
            GameUtil::Format(GetText(TextId::PassCrystalTotal), GetCrystals(ToInt(m_ePassType) - ToInt(first))));
    SetText("Pass/TextCur", fmt::format("{}\n{}{}", GetText(bStage ? TextId::YourStage : TextId::YourLevel),
                                        bStage ? "STAGE " : "Lv.", passes.GetPassProgress(m_ePassType)));
    GetObject().GetOrAddComponent<PassStepList>().Reset(m_ePassType, scroll);
}

void UIPopupPass::LayOutTabs(ListScroll scroll)
{
    LayOutTabs("TabLevel/Scroll View", PassType::LEVEL1, scroll);
    LayOutTabs("TabStage/Scroll View", PassType::STAGE1, scroll);
}

// Shows the tabs up to the next tier. ToStart scrolls to the selected one.
void UIPopupPass::LayOutTabs(std::string_view strip, PassType first, ListScroll scroll)
{
    // Progress 1700 gives 1700 / 400 + 1 = 5 tabs, and below a content length of 5 * 200 + 20 =
    // 1020.
    const std::int64_t reached = Player().PassProgress().GetPassProgress(first) / TierLength + 1;
    const int shown = static_cast<int>(std::clamp<std::int64_t>(reached, MinTiers, Tiers));
    for (int tier = 0; tier < Tiers; ++tier)
        SetShown(fmt::format("{}/Viewport/Content/Tab ({})", strip, tier + 1), tier < shown);
    ScrollView& view = Find<ScrollView>(strip);
    view.SetContentLength(static_cast<float>(shown) * TabPitch + TabMargin);
    if (scroll == ListScroll::Keep)
        return;
    // Out of range for the row without the selected pass, so that row scrolls to its end. With 5
    // tabs shown, tier 4 gives 4 * 200 - 60 = 740, then clamped to the scroll range of the new
    // content length.
    const int selected = ToInt(m_ePassType) - ToInt(first);
    const bool bShown = selected >= 0 && selected < shown;
    const float position = static_cast<float>(bShown ? selected : shown) * TabPitch - TabBefore;
    view.ScrollTo(std::clamp(position, 0.0f, view.GetMaxScroll()), 0);
}

} // namespace lantern
