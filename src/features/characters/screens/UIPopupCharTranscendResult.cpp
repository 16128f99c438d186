/*
 * Shows the card of a hero that has just ascended, with its star effect, and a row for each stat
 * that grows. Both values in a row are worked out from the hero as it is now, so the popup must be
 * filled after the ascension and needs no copy of the old state.
 */
#include "features/characters/screens/UIPopupCharTranscendResult.h"

#include "core/GameNumber.h"
#include "features/characters/OwnedCharacter.h"
#include "features/characters/screens/UIPopupCharItem.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "tables/StatNames.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharTranscendResult);

void UIPopupCharTranscendResultItem::Reset(const OwnedCharacter& hero, StatType stat) const
{
    Find<Image>("Icon").SetSprite(GetSprite(GameUtil::GetStatIconName(stat)));
    SetText("Text", GameUtil::GetCharStatName(stat));
    // The 1 asks for the value one ascension back.
    SetText("TextPrev", GameUtil::FormatBigNumber(hero.GetStat(stat, 1)));
    SetText("TextNext", GameUtil::FormatBigNumber(hero.GetStat(stat)));
}

void UIPopupCharTranscendResult::OnCreate()
{
    m_card = &Find("UIPopupCharItem").AddComponent<UIPopupCharItem>();
    m_stats.Create(*this, "Scroll View/Viewport/Content/UIPopupCharTranscendResultItem", {.pitch = 101});
}

void UIPopupCharTranscendResult::Reset()
{
    Reset(UIPopupCharView::FindHero());
}

void UIPopupCharTranscendResult::Reset(const OwnedCharacter& hero)
{
    m_card->Reset(hero);
    // Must follow the card's Reset, which installs a handler that opens UIPopupCharView.
    m_card->SetOnClick([this] { OnClickEsc(); }); // the hero's own view lies below
    m_card->ShowTranscendEf();
    // StatType values serve as row numbers from 0, so the count is the last raised stat plus one.
    constexpr int Raised = ToInt(StatType::HP_RECOVER) + 1; // the others don't grow
    m_stats.FillCount(Raised, [&hero](UIPopupCharTranscendResultItem& row, size_t stat) {
        row.Reset(hero, static_cast<StatType>(stat));
    });
    SoundService::Instance().PlaySound(SoundId::UI_TRANSCEND);
}

} // namespace lantern
