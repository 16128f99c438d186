/*
 * Fills the card of the ascended costume and one row for each stat up to HP_RECOVER. OnCreate has
 * to run before Reset, which uses the card made there.
 */
#include "features/characters/screens/UIPopupCharCostumeTranscendResult.h"

#include "core/StatTypes.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharCostumeTranscendResult);

void UIPopupCharCostumeTranscendResult::OnCreate()
{
    m_card = &Find("UIPopupCharCostumeItem").AddComponent<UIPopupCharCostumeItem>();
    m_stats.Create(*this, "Scroll View/Viewport/Content/UIPopupCharCostumeTranscendResultItem", {.pitch = 90});
}

void UIPopupCharCostumeTranscendResult::Reset(const OwnedCharacter& hero, const CostumeData& costume)
{
    m_card->Reset(hero, &costume);
    // The effect works on the newest star, so the card must be filled first.
    m_card->ShowTranscendEf();
    // Row numbers double as StatType values from 0; the + 1 includes HP_RECOVER itself.
    m_stats.FillCount(static_cast<size_t>(ToInt(StatType::HP_RECOVER)) + 1,
                      [&costume](UIPopupCharCostumeTranscendResultItem& row, size_t stat) {
                          row.Reset(&costume, static_cast<int>(stat), true);
                      });
    SoundService::Instance().PlaySound(SoundId::UI_TRANSCEND);
}

} // namespace lantern
