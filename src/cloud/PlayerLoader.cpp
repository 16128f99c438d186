#include "cloud/PlayerLoader.h"

#include "cloud/CloudStoreService.h"
#include "cloud/Collections.h"
#include "cloud/Moderation.h"
#include "core/constants/Time.h"
#include "core/GameDate.h"
#include "core/LogUtil.h"
#include "core/PlayerSettings.h"
#include "features/arena/ArenaOpponentList.h"
#include "features/arena/RankingService.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/events/EventStatus.h"
#include "features/events/GuideProgress.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "features/events/TimedRewardList.h"
#include "features/guild/GuildMembership.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerFields.h"
#include "player/PlayerProfile.h"
#include "player/shared/DocumentFields.h"
#include "player/UserStateFlags.h"

namespace lantern {

namespace {

constexpr std::int64_t OfflineRewardSeconds = 60; // away at least so long
constexpr int AbandonedArenaRating = -35;

Task<> WriteFirstDocument(CloudStoreService& cloud)
{
    Document user{{PlayerField::UserId, cloud.Player().Profile().GetUserId()}};
    DocumentFields fields = DocumentFields::Writer(user);
    cloud.Player().VisitBase(fields);
    co_await cloud.Requests().Run(NetworkOpKind::SetUser,
                                  cloud.Store().Merge(cloud.GetUserDocument(), std::move(user)));
}

Task<bool> IsBlockedAsync(CloudStoreService& cloud)
{
    const auto read = [id = cloud.Player().Profile().GetUserId()](DocumentTransaction& documents) {
        std::vector<DocumentReference> users;
        for (const ServerType server : EnumMembers<ServerType>())
            users.push_back({OfServer(Collections::User, server), id});
        Document fields;
        for (const DocumentSnapshot& user : documents.GetAll(users, BlockFields))
            Merge(fields, user.data);
        return fields;
    };
    const Document fields = co_await cloud.Store().Transact(read);
    if (!HasBlockField(fields))
        co_return false;
    LogUtil::Log("UserBlock!!");
    if (fields.Get("Block", false))
        cloud.Host().ShowPopupBlockUser();
    co_return true;
}

Task<> LoadRecords(CloudStoreService& cloud)
{
    const DocumentSnapshot user = co_await cloud.Store().Get(cloud.GetUserDocument());
    cloud.Host().SetStartText();
    if (co_await IsBlockedAsync(cloud))
        throw TaskCancelled{};
    if (!user.exists) {
        PlayerSettings::Get().Reset(); // beginners can't pay for 100 levels at once
        co_await WriteFirstDocument(cloud);
        co_return;
    }
    if (!user.isWhole) // the next save would delete that part for good
        throw ValueUnreadable("a part of the player's document can't be read");
    DocumentFields fields = DocumentFields::Loader(user.data);
    cloud.Player().VisitFields(fields);
}

bool IsBeginner(const PlayerData& player)
{
    return player.Guide().IsAtFirstStep();
}

bool HasEarnedWhileAway(const PlayerData& player)
{
    return player.GetTimeStamp() > 0 && !IsBeginner(player) &&
           GameUtil::GetServerTimeSeconds() - player.GetTimeStamp() >= OfflineRewardSeconds;
}

void OpenFirstScreen(PlayerData& player)
{
    if (IsBeginner(player)) {
        player.Host().OpenScreen(PopupId::UIPopupPrologue);
        return;
    }
    if (player.GetTimeStamp() > 0) // on top: guide and story wait until it is closed
        player.Host().OpenScreen(PopupId::UIPopupOfflineReward);
    player.Guide().StartCurrentGuide();
    player.Story().CheckStory();
}

// A battle against another player is lost when the game was closed during it.
Task<> SettleAbandonedBattles(CloudStoreService& cloud)
{
    PlayerData& player = cloud.Player();
    DungeonDataSet& dungeons = player.Dungeons();
    bool bChanged = false;
    const auto lose = [&](BattleType arena) {
        dungeons.SetArenaLose(dungeons.GetArenaLose() + 1);
        bChanged = true;
        cloud.Host().SaveArenaEntryAsync(arena).Forget(); // others are matched and ranked by it
    };
    if (dungeons.IsDoingArena()) {
        dungeons.SetDoingArena(false);
        dungeons.AddArenaRating(AbandonedArenaRating);
        lose(BattleType::ARENA);
    }
    if (dungeons.IsDoingArenaGlobal()) {
        dungeons.SetDoingArenaGlobal(false);
        dungeons.AddGlobalArenaRating(AbandonedArenaRating);
        lose(BattleType::ARENA_GLOBAL);
    }
    if (player.Guild().GetDoingGuildWarBattle()) {
        player.Guild().SetDoingGuildWarBattle(false);
        player.Profile().AddGoods(GoodsType::GUILD_DUNGEON_WAR_TICKET, -1);
        bChanged = true;
    }
    if (bChanged)
        co_await cloud.SaveAsync();
}

// A release may reset some events and products, once for every player.
Task<> ResetOldData(CloudStoreService& cloud)
{
    PlayerData& player = cloud.Player();
    if (player.StateFlags().GetResetUpdate() >= GameConstants::DataVersion)
        co_return;
    player.StateFlags().SetResetUpdate(GameConstants::DataVersion);

    constexpr int NoticeId = 90000;
    if (TimedRewardEntry* notice = player.TimedRewards().FindEntry(NoticeId))
        notice->SetReceived(false);

    std::vector<int> products = {51001, 51004, 51010, 51011, 51012, 51013, 51014, 51025, 51026, 51027, 51028};
    for (int product = 51031; product <= 51060; ++product)
        products.push_back(product);
    for (const int product : products)
        player.ShopPurchases().SetBuyCount(product, 0);

    for (const EventType event : EnumMembers<EventType>())
        if (event >= EventType::EVENT_DUNGEON01 || event == EventType::ROULETTE)
            player.Events().ResetEventProgress(event);
    co_await cloud.SaveAsync(false);
    cloud.Host().RefreshDots();
}

} // namespace

Task<> EnterGame(CloudStoreService& cloud)
{
    co_await cloud.Requests().Run(NetworkOpKind::GetUserShapshot, LoadRecords(cloud));

    PlayerData& player = cloud.Player();
    if (!HasEarnedWhileAway(player))
        player.ClearOfflineTime();
    player.Rankings().LoadAtSignIn();
    cloud.Host().EnterLobby();
    player.ArenaOpponents().Search();
    player.ArenaGlobalOpponents().Search();
    player.Quests().AddQuestProgress(QuestProgressKind::DAILY_ACCESS, 1);
    player.SetLoaded(true);
    cloud.Chat().Subscribe(ChatChannelType::SYSTEM);
    player.Guide().Advance();
    OpenFirstScreen(player);

    co_await SettleAbandonedBattles(cloud);
    co_await ResetOldData(cloud);
    cloud.Host().StartPurchases();
}

} // namespace lantern
