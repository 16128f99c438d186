/*
 * Turns a list of rewards into changes of the player's records. GrantRewards merges equal amounts,
 * adds the crystals of hot time and passes each entry to Grant, which tries goods of the profile
 * first, then dungeon tickets, then the remaining types. Grant works on the entry itself and
 * rewrites random and calculated ones, so the returned list names what was really given. The dots
 * are refreshed last, when all records have changed.
 */
#include "player/RewardGrant.h"

#include "core/constants/Events.h"
#include "core/constants/Time.h"
#include "core/GoodsInfo.h"
#include "core/LogUtil.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/events/GuideProgress.h"
#include "features/events/PostBox.h"
#include "features/growth/RelicCollection.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/StageRewards.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <vector>

namespace lantern {

namespace {

// Merges the entries of each type of goods into one, at the end of the list. Players who rarely collect get thousands.
RewardList MergeGoods(const RewardList& rewards)
{
    // Only entries without an id are plain amounts. The two MYTH types are left out because Grant
    // picks a hero or pet once for each entry: two merged entries would give two copies of one
    // pick instead of two picks.
    const auto isAmount = [](const RewardEntry& reward) {
        return reward.GetGoodsId() == 0 && reward.GetGoodsType() != GoodsType::CHAR_MYTH &&
               reward.GetGoodsType() != GoodsType::PET_MYTH;
    };
    // The pointers refer to the input list, which stays unchanged until the merged list is
    // complete.
    std::map<GoodsType, std::vector<const RewardEntry*>> amounts;
    for (const RewardEntry& reward : rewards)
        if (isAmount(reward))
            amounts[reward.GetGoodsType()].push_back(&reward);

    RewardList merged;
    std::ranges::copy_if(rewards, std::back_inserter(merged), [&](const RewardEntry& reward) {
        // A type with a single entry keeps its place in the list. The id test comes first, so
        // looking up a type here never adds an empty group to the map.
        return !isAmount(reward) || amounts[reward.GetGoodsType()].size() < 2;
    });
    // Gold 100, hero 7, gold 50 becomes hero 7, gold 150. The sums follow in the order of the
    // GoodsType values, because the map is sorted by them.
    for (const auto& [type, entries] : amounts) {
        if (entries.size() < 2)
            continue;
        RewardEntry& sum = merged.emplace_back(type, 0);
        for (const RewardEntry* entry : entries) {
            sum.SetMinCount(sum.GetMinCount() + entry->GetMinCount());
            sum.SetMaxCount(sum.GetMaxCount() + entry->GetMaxCount());
        }
    }
    return merged;
}

// Works for each collection whose lookup gives a pointer to a record. It returns nothing, which
// lets the cases in Grant return the call directly.
template <class Record>
void AddCopies(Record* record, std::int64_t count)
{
    if (record) // else it is an old reward with an id that no longer exists
        record->AddQuantity(count);
}

void Grant(PlayerData& player, RewardEntry& reward)
{
    // The upper count is what gets granted; the lower one plays no part here. It is read before
    // the entry can be rewritten below.
    const std::int64_t count = reward.GetMaxCount();
    const GoodsInfo& goods = GetGoodsInfo(reward.GetGoodsType());
    if (goods.inProfile) {
        player.Profile().AddGoods(goods.type, static_cast<double>(count));
        if (goods.type == GoodsType::EXP)
            player.Profile().SetExp(player.Profile().GetExp() + static_cast<double>(count));
        return;
    }
    if (goods.dungeon != BattleType::NONE) {
        DungeonProgress& dungeon = player.Dungeons().GetDungeonRecord(goods.dungeon);
        dungeon.SetTickets(dungeon.GetTickets() + count);
        return;
    }

    switch (reward.GetGoodsType()) {
    // Type and id are written before falling through, since the next case looks the hero up by
    // that id. One pick serves the whole entry: a count of 3 gives three copies of the same hero.
    case GoodsType::CHAR_MYTH:
        reward.SetGoodsType(GoodsType::CHAR);
        reward.SetGoodsId(player.Characters().PickRandomTopGradeId());
        [[fallthrough]];
    case GoodsType::CHAR:
        return AddCopies(player.Characters().GetCharacter(reward.GetGoodsId()), count);
    case GoodsType::PET_MYTH:
        reward.SetGoodsType(GoodsType::PET);
        reward.SetGoodsId(player.Pets().PickRandomTopGradeId());
        [[fallthrough]];
    case GoodsType::PET:
        return AddCopies(player.Pets().GetPet(reward.GetGoodsId()), count);
    case GoodsType::RELIC:
        return AddCopies(player.Relics().FindRelic(reward.GetGoodsId()), count);
    case GoodsType::FIGURE:
        return AddCopies(player.Figures().GetFigure(reward.GetGoodsId()), count);
    case GoodsType::COSTUME:
        return AddCopies(player.Costumes().FindCostumeById(reward.GetGoodsId()), count);
    // Here the goods id isn't an id but a factor for the number of kills: 2 stands for twice
    // IdleKillRate kills on the best stage. The entry's own count is ignored. The product is
    // computed in 64 bits, and the recursion is one level deep because the new entry is plain
    // GOLD.
    case GoodsType::GOLD_STAGE:
        reward = RewardEntry(GoodsType::GOLD,
                             ComputeStageGold(player, std::int64_t(reward.GetGoodsId()) * GameConstants::IdleKillRate));
        return Grant(player, reward);
    case GoodsType::MONTH_CRYSTAL:
        player.PostBox().AddMonthlyProductMails(PostMailKind::MONTH_CRYSTAL, true);
        return;
    case GoodsType::MONTH_DUNGEON:
        player.PostBox().AddMonthlyProductMails(PostMailKind::MONTH_DUNGEON, true);
        return;
    case GoodsType::NO_ADS_PACK:
        player.Guide().AddProgress(GuideProgressType::AD_BUFF, 1);
        player.Host().RecalcStats(); // all advert buffs are active from now on
        return;
    // Nothing in the records changes for these. The crystals that come with MONTH_HOTTIME are a
    // separate entry added by GrantRewards.
    case GoodsType::PASS:
    case GoodsType::MONTH_HOTTIME:
        return;
    // The entry grants nothing but stays in the returned list.
    default:
        LogUtil::Log("UserManager SetRewardInfo Error(Type: {})", EnumName(reward.GetGoodsType()));
        return;
    }
}

} // namespace

// An empty list returns early, without refreshing the dots.
RewardList GrantRewards(PlayerData& player, RewardList rewards, RewardAddType source)
{
    if (rewards.empty())
        return {};
    // The screen shows each drawn clover.
    if (source != RewardAddType::USER_CLOVER)
        rewards = MergeGoods(rewards);
    // Added once, however many such entries there are. This has to happen before the loop below,
    // because growing the list would invalidate the references that the loop uses. It also comes
    // after merging, so these crystals stay a separate entry.
    if (std::ranges::count(rewards, GoodsType::MONTH_HOTTIME, &RewardEntry::GetGoodsType) > 0)
        rewards.emplace_back(GoodsType::CRYSTAL, GameConstants::HotTimeCrystal);
    for (RewardEntry& reward : rewards)
        Grant(player, reward);
    player.Host().RefreshDots();
    return rewards;
}

} // namespace lantern
