#include "Report.h"

#include "battle/PlayerStats.h"
#include "core/DungeonTable.h"
#include "core/GameDate.h"
#include "core/GoodsInfo.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/events/GuideProgress.h"
#include "features/events/PostBox.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "features/growth/RelicCollection.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

namespace {

void PrintParty(const PlayerData& player)
{
    double power = 0;
    fmt::print("\nParty{:>25}", "power");
    for (const StatType stat : EnumMembers<StatType>())
        fmt::print(" {:>10.10}", EnumName(stat));
    fmt::print("\n");
    for (const int charId : player.Characters().GetCurrentDeck().GetSlots()) {
        const OwnedCharacter* hero = charId > 0 ? player.Characters().GetCharacter(charId) : nullptr;
        if (!hero)
            continue;
        const StatBlock stats = CalcPlayerStats(player, charId);
        power += CalcPower(stats, hero->GetRoleType());
        fmt::print("  {:11.11} {:3} +{:2} {:10.4g}", GetText(charId), hero->GetLevel(), hero->GetTranscend(),
                   CalcPower(stats, hero->GetRoleType()));
        for (const double value : stats)
            fmt::print(" {:10.4g}", value);
        fmt::print("\n");
    }
    fmt::print("  {:18} {:10.4g}\n", "together", power);
}

template <class Records>
void PrintOwned(std::string_view name, const Records& records)
{
    const auto owned = std::ranges::count_if(records, [](const auto* record) { return !record->IsLocked(); });
    fmt::print("  {:8} {} of {}\n", name, owned, records.size());
}

void PrintCollections(const PlayerData& player)
{
    fmt::print("\nOwned\n");
    PrintOwned("heroes", player.Characters().GetCharacters());
    PrintOwned("pets", player.Pets().GetPets());
    PrintOwned("figures", player.Figures().GetFigures());
    const auto printSummons = [](const char* name, const SummonCollection& summons) {
        fmt::print("  {:8} {} summons: level {}, {} towards the next\n", name, summons.GetSummonCountTotal(),
                   summons.GetSummonLevel(), summons.GetSummonExp());
    };
    printSummons("heroes", player.Characters());
    printSummons("pets", player.Pets());
}

void PrintGoods(const PlayerProfile& profile)
{
    fmt::print("\nGoods{:>33} {:>12}\n", "held", "ever spent");
    for (const GoodsType goods : EnumMembers<GoodsType>())
        if (profile.GetGoods(goods) > 0 || profile.GetUsedGoods(goods) > 0)
            fmt::print("  {:24} {:11.6g} {:12.6g}\n", GetGoodsInfo(goods).key, profile.GetGoods(goods),
                       profile.GetUsedGoods(goods));
}

void PrintProgress(const PlayerData& player)
{
    fmt::print("\nDungeons{:>21} {:>8}\n", "tickets", "stage");
    for (const DungeonInfo& info : GetDungeonInfos()) {
        const DungeonProgress& dungeon = player.Dungeons().GetDungeonRecord(info.type);
        fmt::print("  {:20} {:6} {:8}\n", EnumName(info.type), dungeon.GetTickets(), dungeon.GetFloorIndex() + 1);
    }
    int ready = 0;
    for (const QuestType type : EnumMembers<QuestType>())
        ready += static_cast<int>(std::ranges::count_if(player.Quests().GetQuests(type), &QuestProgress::IsComplete));
    fmt::print("\nQuests to claim {}, mails {}, guide {} {}\n", ready,
               std::ranges::count_if(player.PostBox().GetMails(), std::not_fn(&PostMailEntry::IsReceived)),
               EnumName(player.Guide().GetState()), player.Guide().GetCurrent().GetId());
}

} // namespace

void PrintPlayer(const PlayerData& player)
{
    const PlayerProfile& profile = player.Profile();
    fmt::print("{}, level {}, stage {} (best {}), {}\n", profile.GetNickName(), profile.GetLevel(), profile.GetStage(),
               profile.GetStageBest(), GameUtil::GetServerDateKey());
    PrintParty(player);
    PrintCollections(player);
    PrintGoods(profile);
    PrintProgress(player);
}

} // namespace lantern
