#include "features/growth/screens/GrowStatPage.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/motion/Tween.h"
#include "features/growth/GrowStatData.h"
#include "player/PlayerData.h"
#include "player/shared/StableSort.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

constexpr std::pair<GrowTabType, PopupId> Resets[] = {
    {GrowTabType::WORLDBOSS, PopupId::UIPopupGrowWorldBossReset},
    {GrowTabType::TOTEM, PopupId::UIPopupGrowTotemReset},
    {GrowTabType::EMBLEM, PopupId::UIPopupGrowEmblemReset},
};

// Finished ones last, except on the tab LEVEL.
std::vector<GrowStatType> GetStats(GrowTabType tab)
{
    const GrowStatData& growth = Player().GrowStats();
    std::vector<GrowStatType> stats;
    for (const GrowStatRow& row : GetGrowStatRows())
        if (row.tab == tab)
            stats.push_back(row.stat);
    if (tab != GrowTabType::LEVEL)
        StableSort(stats, [&growth](GrowStatType one, GrowStatType other) {
            return !growth.IsFinished(one) && growth.IsFinished(other);
        });
    return stats;
}

} // namespace

void GrowStatPage::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/UIPopupGrowStatItem",
                  {.pitch = 185, .margin = 10, .scrollTime = 0.01f});
    if (GetObject().Find("Stat/BtnDesc")) {
        Bind("Stat/BtnDesc", &GrowStatPage::ShowTooltip, true);
        Bind("Stat/BtnDescTooltip", &GrowStatPage::ShowTooltip, false);
    }
    for (const auto& [tab, popup] : Resets)
        if (tab == m_eTab)
            Find("Stat/BtnReset").GetOrAddComponent<Button>().SetOnClick([popup] {
                UIManager::Instance().OpenScreen(popup);
            });
    m_steps.Create(*this, ToInt(GrowStepType::MAX), {.button = "Tab/Tab{}"}, [this](int step) {
        Player().GrowStats().SetStep(m_eTab, static_cast<GrowStepType>(step));
        RefreshRows();
    });
    m_steps.Select(ToInt(Player().GrowStats().GetStep(m_eTab)));
}

void GrowStatPage::Refresh(ListScroll scroll)
{
    if (scroll == ListScroll::ToStart) // else a finished stat would move away, and the next tap would upgrade another
        m_stats = GetStats(m_eTab);
    m_rows.Fill(
        m_stats,
        [this](UIPopupGrowStatItem& row, GrowStatType stat) { row.Reset(stat, [this, &row] { LevelUp(row); }); },
        scroll);
    if (m_eTab == GrowTabType::LEVEL)
        ShowTier();
    if (scroll == ListScroll::ToStart && GetObject().Find("Stat/BtnDescTooltip"))
        ShowTooltip(false);
}

void GrowStatPage::RefreshRows()
{
    for (size_t i = 0; i < m_rows.GetCount(); ++i)
        m_rows.GetRow(i).Refresh();
}

void GrowStatPage::LevelUp(UIPopupGrowStatItem& row)
{
    GrowStatData& growth = Player().GrowStats();
    const std::int64_t tier = growth.GetLevelPointIndex();
    if (!growth.LevelUp(row.GetStatType()))
        return;
    RefreshRows();
    row.ShowLevelUpEf();
    LightUpParty();
    SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
    if (growth.GetLevelPointIndex() == tier)
        return;
    row.EndHold();
    ShowTier();
    Tween::ShakePosition(Find("Title"), 0.12f, 100, 60);
    for (size_t i = 0; i < m_rows.GetCount(); ++i)
        m_rows.GetRow(i).ShowPointIndexEf();
    SoundService::Instance().PlaySound(SoundId::UI_GROW_LEVEL);
}

void GrowStatPage::ShowTier() const
{
    SetText("Title/Text", GameUtil::Format(GetText(TextId::GrowthTier), Player().GrowStats().GetLevelPointIndex() + 1));
}

} // namespace lantern
