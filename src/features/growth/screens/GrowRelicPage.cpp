#include "features/growth/screens/GrowRelicPage.h"

#include "core/constants/Colours.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/growth/RelicCollection.h"
#include "player/PlayerData.h"
#include "tables/CollectionRows.h"
#include "tables/GameText.h"
#include "tables/StatNames.h"
#include "ui/shared/LitButton.h"
#include "ui/shared/RepeatButton.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

namespace {
constexpr int HighestShownMaximum = 999999; // higher ones stand for "no maximum"
} // namespace

void UIPopupRelicItem::OnCreate()
{
    m_flash = &Find("Skill/Ef").AddComponent<LevelUpFlash>();
    Find("LevelUp").AddComponent<RepeatButton>().SetAsyncStep({.delay = 0.2}, [this] { return UseCopyAsync(); });
}

void UIPopupRelicItem::Reset(RelicRecord& relic)
{
    m_relic = &relic;
    const auto maximum = relic.GetRow().GetLevelMax();
    for (const char* icon : {"Skill/Icon", "LevelUp/Icon"})
        Find<Image>(icon).SetSprite(GetSprite(relic.GetIconName()));
    Find<Image>("Skill/Bg").SetSprite(GetRarityFrame(relic.GetRow().GetRarity()));
    Find<Text>("Desc/Name").SetColour(GameConstants::RarityColors.at(static_cast<size_t>(relic.GetRow().GetRarity())));
    SetText("Desc/LevelMax", maximum > HighestShownMaximum ? "" : fmt::format("Max Lv.{}", maximum));
    Refresh();
}

void UIPopupRelicItem::Refresh() const
{
    const RelicRecord& relic = *m_relic;
    const bool bFinished = relic.IsFinished();
    SetText("Desc/Name", fmt::format("{} Lv.{}", GetText(relic.GetId()), relic.GetLevel()));
    const std::string effect = GameUtil::GetEffectName(relic.GetRow().GetEffectType());
    const std::string next =
        bFinished ? "" : fmt::format(" <color=green>▶ {}%</color>", GameUtil::FormatDecimals(relic.GetNextValue(), 2));
    SetText("Desc/Value", fmt::format("{} {}%{}", effect, GameUtil::FormatDecimals(relic.GetValue(), 2), next));
    SetText("Desc/Rate", GameUtil::Format(GetText(TextId::SuccessRate), relic.GetSuccessRate()));
    SetText("LevelUp/TextName", GetText(bFinished ? TextId::ButtonExchange : TextId::Enhance));
    SetText("LevelUp/Text", fmt::format("{}/1", relic.GetQuantity()));
    SetShown("LevelUp/Dimmed", relic.GetQuantity() <= 0);
}

Task<> UIPopupRelicItem::UseCopyAsync()
{
    const RelicRecord* relic = m_relic;
    const RelicUse use = co_await Player().Relics().UseCopyAsync(*m_relic);
    if (use == RelicUse::None || relic != m_relic) // the row shows another relic by now
        co_return;
    const ScopedChangePop pop(Find("Desc"));
    Refresh();
    if (use == RelicUse::Sold)
        co_return;
    m_flash->Show(use == RelicUse::Success);
    SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
}

void GrowRelicPage::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/UIPopupRelicItem", {.pitch = 215, .margin = 10});
    Bind("btnAll", &GrowRelicPage::OnClickAll);
}

void GrowRelicPage::Refresh(ListScroll scroll)
{
    m_rows.Fill(
        Player().Relics().GetRelics(), [](UIPopupRelicItem& row, RelicRecord* relic) { row.Reset(*relic); }, scroll);
    SetReady(Find("btnAll"), Player().Relics().CanLevelUpAny());
}

Task<> GrowRelicPage::OnClickAll()
{
    const ScopedChangePop pop(GetObject());
    if (!Player().Relics().CanLevelUpAny())
        co_return;
    co_await Player().Relics().LevelUpAllAsync();
    RefreshScreen();
}

} // namespace lantern
