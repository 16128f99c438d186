/*
 * Keeps a record for each enabled pet in the tables, whether owned or locked, and the id of the
 * equipped one. Init builds the list and VisitFields passes it to the saved document; searching,
 * sorting and summing bonuses all work on that list. Since the equipped pet is held as an id,
 * sorting doesn't affect it.
 */
#include "features/pets/PetCollection.h"

#include "core/LogUtil.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/QuestProgressBook.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "tables/TableManager.h"

#include <tuple>

namespace lantern {

void PetCollection::Init()
{
    m_equippedPetId = 0;
    // Emptied first, so that a repeated Init doesn't add the pets twice.
    m_pets.Clear();
    for (const PetData& row : Tables().GetPetRows())
        if (row.IsEnabled())
            m_pets.Add(row.GetId(), Player()).Init(row.GetId(), row);
    InitSummons();
}

OwnedPet* PetCollection::GetPet(int id) const
{
    // Check for an equipped id of 0 before calling, as PetPage does, or "none" may be logged as an
    // unknown pet.
    OwnedPet* pet = m_pets.Find(id);
    if (!pet)
        LogUtil::Log("찾는 펫 ID 가 없음: {}", id);
    return pet;
}

std::vector<SummonedCard*> PetCollection::GetCards() const
{
    return {m_pets.begin(), m_pets.end()};
}

bool PetCollection::HasAdSummon() const
{
    return Player().ShopPurchases().HasPetCounter();
}

void PetCollection::ReportSummons(int count)
{
    // Quests, guide and guide mission count separately, so a summon of ten adds 10 to each.
    Player().Quests().AddQuestProgress(QuestProgressKind::PET_SUMMON, count);
    Player().Guide().AddProgress(GuideProgressType::PET_SUMMON, count);
    Player().GuideMission().AddGuideProgress(MissionProgressType::PET_SUMMON, count);
}

void PetCollection::SortPets()
{
    const auto rank = [](const OwnedPet& pet) {
        // Compared from left to right, and the larger value comes first. Among owned pets, rarity
        // 3 at level 1 precedes rarity 2 at level 50, but the equipped pet precedes both.
        return std::tuple(pet.IsSelectedPet(), !pet.IsLocked(), pet.GetRarity(), pet.GetLevel(), pet.GetTranscend());
    };
    m_pets.Sort([&rank](const OwnedPet& one, const OwnedPet& other) { return rank(one) > rank(other); });
}

double PetCollection::SumStatValue(BonusStatType type) const
{
    double sum = 0;
    for (const OwnedPet* pet : m_pets) {
        // Locked pets are in the list too, but give no bonus.
        if (pet->IsLocked())
            continue;
        // Both slots are checked, so a pet with the same stat in both counts twice.
        for (int slot = 0; slot < OwnedPet::StatCount; ++slot)
            if (pet->GetStatType(slot) == type)
                sum += pet->GetStatValue(slot);
    }
    return sum;
}

void PetCollection::VisitFields(DocumentFields& document)
{
    // The pets are stored one by one under "Pet", the summon state and the equipped id together
    // under "PetData".
    document.Each("Pet", m_pets);
    document.Map("PetData", [this](DocumentFields& fields) {
        VisitSummons(fields);
        fields.Required("EquipPetID", m_equippedPetId);
    });
}

} // namespace lantern
