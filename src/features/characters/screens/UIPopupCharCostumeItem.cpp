/*
 * Fills the card of a costume, or of the hero's plain look when the costume is null, and the rows
 * that set a costume's bonus before an ascension beside the one after it.
 */
#include "features/characters/screens/UIPopupCharCostumeItem.h"

#include "core/constants/Growth.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/OwnedCharacter.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/StatNames.h"
#include "tables/TableManager.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

void UIPopupCharCostumeItem::OnCreate()
{
    m_stars.Create(*this, "Transcend", GameConstants::CostumeTranscendMax);
}

void UIPopupCharCostumeItem::Reset(const OwnedCharacter& hero, const CostumeData* costume)
{
    // Id 0 stands for no costume, so a hero whose costume id is 0 gets the Equip mark on the plain
    // card.
    const int costumeId = costume ? costume->GetCostumeId() : 0;
    Find<Image>("Bg").SetSprite(GetRarityFrame(hero.GetRarity()));
    Find<Image>("Icon").SetSprite(GetSprite(costume ? costume->GetRow().GetIconName() : hero.GetRow().GetIconName()));
    SetText("TextName", costume ? GetText(costumeId) : GetText(TextId::EverydayLook));
    SetShown("Dimmed", costume && costume->IsLocked());
    SetShown("Equip", hero.GetCostumeId() == costumeId);
    SetShown("Transcend", costume);
    m_stars.Show(costume ? costume->GetTranscend() : 0);
}

void UIPopupCharCostumeTranscendResultItem::Reset(const CostumeData* costume, int stat, bool bAscended) const
{
    const auto bonus = [costume](bool bPrevious) {
        // The bonus belongs to the costume as a whole: the stat picks only the name in the row. A
        // null costume counts as 0.
        const double value =
            costume ? Player().Costumes().GetCostumeBonus(costume->GetCharId(), costume->GetCostumeId(), bPrevious) : 0;
        return fmt::format("+{}%", GameUtil::FormatBigNumber(value));
    };
    SetText("Text", GameUtil::GetCostumeStatName(static_cast<StatType>(stat)));
    // Without an ascension there is nothing to compare, so the old value is emptied and the arrow
    // hidden.
    SetText("TextPrev", bAscended ? bonus(true) : "");
    SetText("TextNext", bonus(false));
    SetShown("Arrow", bAscended);
}

} // namespace lantern
