#include "features/summon/screens/SummonUtil.h"

#include "features/characters/CharacterCollection.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "features/pets/PetCollection.h"
#include "features/pets/screens/UIPopupPetView.h"
#include "player/PlayerData.h"
#include "ui/UIManager.h"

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

GoodsType GetRandomLegendaryGoods(SummonType type)
{
    return type == SummonType::PET ? GoodsType::PET_MYTH : GoodsType::CHAR_MYTH;
}

void OpenCardScreen(SummonType type, int id)
{
    if (type == SummonType::PET)
        Open<UIPopupPetView>(*Player().Pets().GetPet(id));
    else
        Open<UIPopupCharView>(*Player().Characters().GetCharacter(id));
}

} // namespace lantern
