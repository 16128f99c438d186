/*
 * Fills the card of a hero and adapts it for lists outside the player's own collection. Reset goes
 * first: it stores the id that ResetArenaGlobal looks up, and it sets the Equip mark that the
 * other two methods hide.
 */
#include "features/characters/screens/UIPopupCharItem.h"

#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"
#include "tables/StatNames.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

void UIPopupCharItem::Reset(const OwnedCharacter& hero)
{
    m_charId = hero.GetId();
    ShowCard(hero, hero.GetIconName());
    Find<Image>("Role/Icon").SetSprite(GetSprite(GameUtil::GetClassIconName(hero.GetRoleType())));
    SetShown("Equip", hero.IsInDeck());
    // Captures the id and looks the hero up at the tap, so the handler doesn't rely on the
    // reference passed in.
    SetOnClick([charId = m_charId] { Open<UIPopupCharView>(*Player().Characters().GetCharacter(charId)); });
}

void UIPopupCharItem::ResetArenaGlobal(const CharDeck& decks) const
{
    SetShown("Equip", false);
    // Negative when the hero is in no team. Teams count from 0 but are shown from 1, so deck 0
    // reads as team 1.
    const int team = decks.FindDeckOf(m_charId);
    SetShown("Team", team >= 0);
    SetText("Team/Text", fmt::format("{}{}", GetText(TextId::TeamPrefix), team + 1));
}

void UIPopupCharItem::SetUnEquipChar() const
{
    for (const char* mark : {"Bar", "Equip", "Dimmed"})
        SetShown(mark, false);
}

} // namespace lantern
