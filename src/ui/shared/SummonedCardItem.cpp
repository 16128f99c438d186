#include "ui/shared/SummonedCardItem.h"

#include "core/constants/Growth.h"
#include "player/shared/OwnedCard.h"

namespace lantern {

void SummonedCardItem::ShowCard(const SummonedCard& card, std::string icon)
{
    Cost copies{.held = static_cast<double>(card.GetQuantity()), .bPlain = true};
    if (card.GetTranscend() < GameConstants::CharTranscendMax)
        copies.needed = card.GetTranscendCost();
    Show({.icon = std::move(icon),
          .nameText = card.GetId(),
          .rarity = card.GetRarity(),
          .level = card.GetLevel(),
          .stars = card.GetTranscend(),
          .copies = copies,
          .bLocked = card.IsLocked()});
    const int ifrit = card.GetIfrit().GetLevel();
    SetShown("IfritLevel", ifrit > 0);
    SetText("IfritLevel/Text", fmt::format("+{}", ifrit));
}

} // namespace lantern
