#include "features/characters/screens/UIPopupCharTranscendResultAll.h"

#include "features/characters/CharacterCollection.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharTranscendResultAll);

void UIPopupCharTranscendResultAll::OnCreate()
{
    m_cards.Create(*this, "Scroll View/Viewport/Content/UIPopupCharItem", {.columns = 5, .pitch = 230, .margin = 20});
}

void UIPopupCharTranscendResultAll::Reset(const std::vector<int>& heroes)
{
    m_cards.Fill(heroes, [](UIPopupCharItem& card, int charId) {
        card.Reset(*Player().Characters().GetCharacter(charId));
        card.ShowTranscendEf();
    });
    SoundService::Instance().PlaySound(SoundId::UI_TRANSCEND);
}

} // namespace lantern
