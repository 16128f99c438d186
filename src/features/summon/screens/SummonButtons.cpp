#include "features/summon/screens/SummonButtons.h"

#include "core/constants/Chance.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"

#include <array>

namespace lantern {

namespace {

constexpr std::array Counts = {10, 30, 300};

std::string GetButton(int count)
{
    return fmt::format("btn{}", count);
}

} // namespace

void SummonButtons::OnCreate()
{
    SetText("btnAD/TextCount", GameUtil::Format(GetText(TextId::SummonCount), Counts.front()));
    for (const int count : Counts) {
        SetText(GetButton(count) + "/TextCount", GameUtil::Format(GetText(TextId::SummonCount), count));
        SetText(GetButton(count) + "/TextValue", std::to_string(count * SummonCollection::CrystalsPerSummon));
    }
}

void SummonButtons::SetHandlers(std::function<void()> advert, std::function<void(int)> summon)
{
    Find<Button>("btnAD").SetOnClick(std::move(advert));
    for (const int count : Counts)
        Find<Button>(GetButton(count)).SetOnClick([summon, count] { summon(count); });
}

void SummonButtons::Refresh(const SummonCollection& summons)
{
    const int adverts = summons.GetAdSummonCount();
    SetText("btnAD/TextValue", fmt::format("{}/{}", adverts, GameConstants::DailyAdSummonCount));
    SetShown("btnAD/Dimmed", adverts <= 0);
    SetShown("btnAD/Noti", summons.HasAdSummon());
    const double crystals = Player().Profile().GetGoods(GoodsType::CRYSTAL);
    for (const int count : Counts)
        SetShown(GetButton(count) + "/Dimmed", crystals < count * SummonCollection::CrystalsPerSummon);
}

} // namespace lantern
