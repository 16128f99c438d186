/*
 * Draws an avatar from the collections of the player at this device, even when it stands for
 * somebody else. Reset settles the hero first, because costume, frame and icon depend on it, then
 * looks up the rank by nickname and passes it to SetDeco, with 0 for a nickname that has no
 * ranking entry.
 */
#include "ui/shared/UIPopupProfileItem.h"

#include "core/constants/Party.h"
#include "features/arena/RankingService.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "player/PlayerData.h"
#include "tables/HeroRows.h"
#include "ui/SpriteAtlasCache.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

namespace {
constexpr int DecoratedRanks = 10;
constexpr int SharedDeco = 4; // for all ranks from the fourth on
} // namespace

void UIPopupProfileItem::Reset(int profileId, int costumeId, std::string_view nickname)
{
    const PlayerData& player = Player();
    const OwnedCharacter* hero = player.Characters().GetCharacter(profileId);
    if (!hero) // another player's document may hold any id
        hero = player.Characters().GetCharacter(GameConstants::StartCharacterIds.front());
    // Searches under the hero that was found, which after the fallback isn't profileId. Without a
    // costume the hero's own icon is used.
    const CostumeData* costume = costumeId > 0 ? player.Costumes().FindCostume(hero->GetId(), costumeId) : nullptr;
    Find<Image>("Bg").SetSprite(GetRarityFrame(hero->GetRarity()));
    Find<Image>("Icon").SetSprite(GetSprite(costume ? costume->GetRow().GetIconName() : hero->GetRow().GetIconName()));
    const RankingEntry* rank = player.Rankings().FindByNickname(nickname);
    SetDeco(rank ? rank->GetRank() : 0);
}

void UIPopupProfileItem::SetDeco(int rank)
{
    const bool bDecorated = rank > 0 && rank <= DecoratedRanks;
    SetShown("Deco", bDecorated);
    // Ranks 1 to 3 have a sprite each and 4 to 10 share one: rank 7 gives "RarityArena4".
    if (bDecorated)
        Find<Image>("Deco").SetSprite(GetSprite(fmt::format("RarityArena{}", std::min(rank, SharedDeco))));
}

} // namespace lantern
