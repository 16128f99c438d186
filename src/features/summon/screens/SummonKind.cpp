#include "features/summon/screens/SummonKind.h"

#include "features/characters/CharacterCollection.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"

namespace lantern {

SummonCollection& GetSummons(SummonType type)
{
    if (type == SummonType::PET)
        return Player().Pets();
    return Player().Characters();
}

GoodsType GetSummonGoods(SummonType type)
{
    return type == SummonType::PET ? GoodsType::PET : GoodsType::CHAR;
}

} // namespace lantern
