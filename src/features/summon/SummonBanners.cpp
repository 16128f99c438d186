#include "features/summon/SummonBanners.h"

#include "core/GameDate.h"
#include "features/characters/CharacterCollection.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"
#include "tables/TableManager.h"

namespace lantern {

void RemoveExpiredBanners(PlayerData& player)
{
    for (const SummonPickUpRow* banner : Tables().RemoveExpiredPickUps(GameUtil::GetServerDateKey())) {
        if (banner->GetType() == SummonType::CHAR)
            player.Characters().RemoveCounter(banner->GetId());
        else
            player.Pets().RemoveCounter(banner->GetId());
    }
}

} // namespace lantern
