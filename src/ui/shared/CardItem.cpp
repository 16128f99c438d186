#include "ui/shared/CardItem.h"

#include "core/constants/Colours.h"
#include "core/constants/Growth.h"
#include "tables/GameText.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

namespace {
constexpr float LockedLine = 0.35f; // how much of the rarity's line is seen on a card that isn't owned yet
} // namespace

void CardItem::OnCreate()
{
    m_stars.Create(*this, "Transcend", GameConstants::CharTranscendMax);
}

void CardItem::Show(const Look& look)
{
    Find<Image>("Line").SetColour(
        GameConstants::RarityColors.at(static_cast<size_t>(look.rarity)).WithAlpha(look.bLocked ? LockedLine : 1));
    Find<Image>("Bg").SetSprite(GetRarityFrame(look.rarity));
    Find<Image>("Icon").SetSprite(GetSprite(look.icon));
    SetText("TextLevel", fmt::format("Lv.{}", look.level));
    SetText("TextName", GetText(look.nameText));
    m_stars.Show(look.stars);
    ShowBar(true);
    ShowCardBar(GetObject(), look.copies);
    SetShown("Dimmed", look.bLocked);
    for (const char* mark : {"Equip", "Team", "Noti", "Select"})
        SetShown(mark, false);
}

} // namespace lantern
