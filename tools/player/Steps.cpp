#include "Steps.h"

#include "core/DungeonTable.h"
#include "core/GoodsInfo.h"
#include "engine/app/CommandLine.h"
#include "engine/device/Clock.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/PostBox.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "features/growth/GrowStatData.h"
#include "features/pets/PetCollection.h"
#include "features/shop/EventPassProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>

namespace lantern {

namespace {

void Summon(SummonCollection& cards, int count)
{
    if (!cards.SummonAsync(count, SummonCollection::StandingBanner).Result())
        fmt::print("Not enough crystals for {} summons.\n", count);
}

void LevelUp(PlayerData& player, int times)
{
    const auto levelUp = [times](const auto& cards) {
        for (SummonedCard* card : cards)
            for (int time = 0; time < times && card->LevelUp() == UpgradeResult::Done; ++time) {
            }
    };
    levelUp(player.Characters().GetCharacters());
    levelUp(player.Pets().GetPets());
}

void Grow(PlayerData& player, int times)
{
    for (const GrowStatRow& row : GetGrowStatRows())
        for (int time = 0; time < times && player.GrowStats().LevelUp(row.stat); ++time) {
        }
}

void Transcend(PlayerData& player, int times)
{
    for (int time = 0; time < times; ++time) {
        player.Characters().TranscendAll();
        player.Pets().TranscendAll();
    }
}

void Equip(PlayerData& player, int)
{
    player.Characters().AutoFillDeck();
    const auto& pets = player.Pets().GetPets();
    const auto isWorse = [](const OwnedPet* one, const OwnedPet* other) {
        return std::pair(!one->IsLocked(), one->GetRarity()) < std::pair(!other->IsLocked(), other->GetRarity());
    };
    if (const OwnedPet* best = *std::ranges::max_element(pets, isWorse); !best->IsLocked())
        player.Pets().SetEquippedPetId(best->GetId());
}

void SpendTickets(PlayerData& player, int count)
{
    for (const DungeonInfo& info : GetDungeonInfos()) {
        DungeonProgress& dungeon = player.Dungeons().GetDungeonRecord(info.type);
        dungeon.SpendTickets(std::min<std::int64_t>(count, dungeon.GetTickets()));
    }
}

void PassHours(PlayerData& player, int hours)
{
    for (int hour = 0; hour < hours; ++hour) {
        Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::hours(1));
        player.Profile().Tick();
        player.Dungeons().Tick();
        player.PostBox().Tick();
    }
}

void Claim(PlayerData& player, int)
{
    const auto grant = [&player](RewardList rewards, RewardAddType source) {
        GrantRewards(player, std::move(rewards), source);
    };
    RewardList rewards;
    for (const QuestType type : EnumMembers<QuestType>())
        for (QuestProgress* quest : player.Quests().GetQuests(type))
            player.Quests().Receive(*quest, rewards);
    grant(std::exchange(rewards, {}), RewardAddType::USER_QUEST);
    for (const PassType pass : EnumMembers<PassType>())
        grant(player.PassProgress().ReceiveAll(pass), RewardAddType::USER_PASS);
    grant(player.PostBox().ReceiveAll(), RewardAddType::USER_POST);
    // One step of each: claiming it starts the next one.
    player.Guide().Receive(rewards);
    player.Story().Receive(rewards);
    player.GuideMission().Receive(rewards);
    grant(std::move(rewards), RewardAddType::USER_GUIDE);
}

struct Step
{
    std::string_view name;
    std::string_view help;
    void (*run)(PlayerData&, int);
};

constexpr Step Steps[] = {
    {"stage", "goes to stage N", [](PlayerData& player, int stage) { player.Profile().SetStage(stage); }},
    {"summon", "summons N heroes", [](PlayerData& player, int count) { Summon(player.Characters(), count); }},
    {"pets", "summons N pets", [](PlayerData& player, int count) { Summon(player.Pets(), count); }},
    {"level", "raises all heroes and pets by up to N levels, as far as goods suffice", LevelUp},
    {"grow", "raises all stats of the growth screen in the same way", Grow},
    {"transcend", "ascends all heroes and pets that can, up to N times", Transcend},
    {"equip", "puts the strongest heroes and the best pet into the party", Equip},
    {"tickets", "spends N tickets of each dungeon", SpendTickets},
    {"hour", "lets N hours pass", PassHours},
    {"day", "lets N days pass", [](PlayerData& player, int count) { PassHours(player, count * 24); }},
    {"week", "lets N weeks pass", [](PlayerData& player, int count) { PassHours(player, count * 24 * 7); }},
    {"month", "lets N months of 31 days pass",
     [](PlayerData& player, int count) { PassHours(player, count * 24 * 31); }},
    {"claim", "claims all rewards of quests, passes, mails and the guide", Claim},
};

// Goods have the same keys as in the tables: "crystal 5000", or "char 40101" for one card of this hero.
bool GrantGoods(PlayerData& player, const std::string& key, int number)
{
    const GoodsInfo* goods = FindGoodsInfo(key);
    if (!goods)
        return false;
    const RewardEntry reward = goods->hasId ? RewardEntry(goods->type, number, 1, 1) : RewardEntry(goods->type, number);
    GrantRewards(player, {reward}, RewardAddType::NONE);
    return true;
}

} // namespace

std::string DescribeSteps()
{
    std::string text;
    for (const Step& step : Steps)
        text += fmt::format("  {:12} {}\n", step.name, step.help);
    return text + "  GOODS        adds goods: \"crystal 5000\", or one by its id: \"char 40101\"";
}

void RunSteps(PlayerData& player, std::span<const std::string> words)
{
    for (std::size_t index = 0; index < words.size(); ++index) {
        const std::string& word = words[index];
        int number = 1;
        if (index + 1 < words.size()) {
            const std::string& next = words[index + 1];
            const auto [end, error] = std::from_chars(next.data(), next.data() + next.size(), number);
            if (error == std::errc() && end == next.data() + next.size())
                ++index;
        }
        if (const auto step = std::ranges::find(Steps, word, &Step::name); step != std::end(Steps))
            step->run(player, number);
        else if (!GrantGoods(player, word, number))
            throw ArgumentError(fmt::format("Unknown step \"{}\"; --help lists the steps.", word));
    }
}

} // namespace lantern
