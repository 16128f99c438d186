#include "ui/pieces/SummonedCardItem.h"

#include "core/GameConstants.h"
#include "player/shared/OwnedCard.h"
#include "tables/TableManager.h"
#include "ui/pieces/CostText.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

namespace {
constexpr float LockedLine = 0.35f; // how much of the rarity's line is seen on a card that isn't owned yet
} // namespace

void SummonedCardItem::OnCreate()
{
    m_stars.Create(*this, "Transcend", GameConstants::CharTranscendMax);
}

void SummonedCardItem::ShowCard(const SummonedCard& card, const std::string& icon)
{
    const int rarity = card.GetRarity();
    const bool bLocked = card.IsLocked();
    Find<Image>("Line").SetColour(GameConstants::RarityColors.at(rarity).WithAlpha(bLocked ? LockedLine : 1));
    Find<Image>("Bg").SetSprite(GetSprite(fmt::format("Rarity{}", rarity)));
    Find<Image>("Icon").SetSprite(GetSprite(icon));
    SetText("TextLevel", fmt::format("Lv.{}", card.GetLevel()));
    SetText("TextName", GetText(card.GetId()));
    const int ifrit = card.GetIfrit().GetLevel();
    SetShown("IfritLevel", ifrit > 0);
    SetText("IfritLevel/Text", fmt::format("+{}", ifrit));
    m_stars.Show(card.GetTranscend());

    Cost cards{.held = static_cast<double>(card.GetQuantity()), .bPlain = true};
    if (card.GetTranscend() < GameConstants::CharTranscendMax)
        cards.needed = card.GetTranscendCost();
    ShowBar(true);
    ShowCardBar(GetObject(), cards);
    SetShown("Dimmed", bLocked);
    for (const char* mark : {"Equip", "Team", "Noti", "Select"})
        SetShown(mark, false);
}

} // namespace lantern
