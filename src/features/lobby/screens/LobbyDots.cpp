#include "features/lobby/screens/LobbyDots.h"

#include "core/constants/UnlockStages.h"
#include "core/GoodsTypes.h"
#include "features/arena/RankingService.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/events/AttendanceState.h"
#include "features/events/EventStatus.h"
#include "features/events/PostBox.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/RecommendGameList.h"
#include "features/events/SevenDayState.h"
#include "features/events/TimedRewardList.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/RelicCollection.h"
#include "features/guild/GuildMembership.h"
#include "features/pets/PetCollection.h"
#include "features/shop/AdBuffState.h"
#include "features/shop/EventPassProgress.h"
#include "features/shop/ShopPurchaseState.h"
#include "features/summon/CloverState.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/StageDropProgress.h"
#include "player/UserStateFlags.h"
#include "ui/View.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

namespace {

struct Dot
{
    std::string_view path;
    bool (*test)(const PlayerData& player);
};

constexpr Dot Dots[] = {
    {"Menu/Default/UILobbyMenuButton1/Noti",
     [](const PlayerData& player) {
         const bool bPetsUnlocked = player.Profile().GetStageBest() >= GameConstants::PetUnlockStage;
         return player.Characters().CanTranscendAny() || player.Characters().HasAnyCollectionReward() ||
                (bPetsUnlocked && player.Pets().CanTranscendAny());
     }},
    {"Menu/Default/UILobbyMenuButton2/Noti",
     [](const PlayerData& player) {
         return player.Training().CanTrain() || player.Relics().CanLevelUpAny() ||
                player.Figures().HasEnoughCardsNoti();
     }},
    {"Menu/Default/UILobbyMenuButton3/Noti",
     [](const PlayerData& player) {
         return player.Profile().HasDungeonNotice() || player.Training().CanLevelUp() ||
                player.BossRaidDice().HasNotice();
     }},
    {"Menu/Default/UILobbyMenuButton4/Noti",
     [](const PlayerData& player) { return player.Characters().HasSummonNoti() || player.Pets().HasSummonNoti(); }},
    {"Menu/Default/UILobbyMenuButton5/Noti",
     [](const PlayerData& player) {
         return player.ShopPurchases().HasAvailableFreeProduct(ShopType::GOODS) ||
                player.ShopPurchases().HasAvailableFreeProduct(ShopType::CRYSTAL);
     }},
    {"Menu/Gift/Clover/Noti", [](const PlayerData& player) { return player.Clover().HasCount(); }},
    {"Menu/Gift/Event/Noti", [](const PlayerData& player) { return player.Events().IsAnyEventOpen(); }},
    {"Menu/Gift/SevenDay/Noti", [](const PlayerData& player) { return player.SevenDay().HasReceivablePassStep(); }},
    {"MiddleInfo/Common/Stage/Noti", [](const PlayerData& player) { return player.StageDrop().IsRewardReady(); }},
    {"MiddleInfo/Right/Root/Guild/Noti", [](const PlayerData& player) { return player.Guild().HasGuildNotice(); }},
    {"MiddleInfo/Right/Root/ShopSpecial/Noti",
     [](const PlayerData& player) { return player.ShopPurchases().HasAvailableFreeProduct(ShopType::SPECIAL_SHOP); }},
    {"MiddleInfo/Buff/Root/AdBuff/Noti",
     [](const PlayerData& player) {
         return !std::ranges::all_of(EnumMembers<AdBuffType>(),
                                     [&](AdBuffType type) { return player.AdBuffs().IsActive(type); });
     }},
};

// Behind the button "Menu", which has a dot when one of these has.
constexpr Dot SubMenuDots[] = {
    {"PASS", [](const PlayerData& player) { return player.PassProgress().HasReceivableLevelOrStageStep(); }},
    {"QUEST", [](const PlayerData& player) { return player.Quests().HasCompletedDayOrRepeatQuest(); }},
    {"ATTEND", [](const PlayerData& player) { return player.Attendance().HasReceivablePassStep(); }},
    {"POST", [](const PlayerData& player) { return player.PostBox().HasReceivable(); }},
    {"NOTICE", [](const PlayerData& player) { return player.TimedRewards().HasAvailableEntry(); }},
    {"OPTION",
     [](const PlayerData& player) {
         return player.RecommendGames().HasReceivable() || player.StateFlags().CanReceiveInviteReward();
     }},
    {"RANKING", [](const PlayerData& player) { return player.Rankings().HasClaimableReward(); }},
};

} // namespace

void ShowLobbyDots(const View& lobby)
{
    const PlayerData& player = Player();
    for (const Dot& dot : Dots)
        lobby.SetShown(dot.path, dot.test(player));
    bool bAny = false;
    for (const Dot& dot : SubMenuDots) {
        const bool bLit = dot.test(player);
        lobby.SetShown(fmt::format("Menu/Sub/Grid/{}/Noti", dot.path), bLit);
        bAny |= bLit;
    }
    lobby.SetShown("Menu/Menu/Noti", bAny);
}

} // namespace lantern
