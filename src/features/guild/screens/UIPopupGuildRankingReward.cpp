#include "features/guild/screens/UIPopupGuildRankingReward.h"

#include "cloud/CloudStoreService.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/GoodsTypes.h"
#include "core/TextId.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGuildRankingReward);
LANTERN_SCREEN(UIPopupGuildRankingRewardInfo);

namespace {

// The player's rating last week.
std::int64_t GetOwnRating()
{
    const GuildMember* member = Player().GuildWar().GetMyGuildMember();
    return member ? member->GetRatingLastWeek() : 0;
}

} // namespace

void UIPopupGuildRankingReward::OnCreate()
{
    Bind("Reward", &UIPopupGuildRankingReward::OnClickReceive);
}

void UIPopupGuildRankingReward::Refresh()
{
    GuildWarService& war = Player().GuildWar();
    const std::int64_t own = GetOwnRating();
    const std::int64_t total = war.GetGuild().GetTotalRating();
    const int rank = war.Ranking().GetMine(GuildRankingType::LAST_WEEK).rank;
    SetText("TopInfo/TextCrystalValue", GameUtil::FormatThousands(war.GetGuild().GetRankingRewardPool(rank)));
    SetText("TopInfo/TextRating1",
            GameUtil::Format(GetText(TextId::GuildRatingTotal), GameUtil::FormatThousands(total)));
    SetText("TopInfo/TextRating2", GameUtil::Format(GetText(TextId::YourRating), GameUtil::FormatThousands(own)));
    SetText("TextCrystalMy", GameUtil::Format(GetText(TextId::YourShare), total > 0 ? own * 100 / total : 0));
    SetText("Reward/Text", "x" + GameUtil::FormatThousands(war.GetMyRankingReward()));

    const bool bReady = Player().Guild().HasGuildRankingReward();
    SetShown("Reward/Noti", bReady);
    SetShown("Reward/Dimmed", !bReady);
    SetShown("Reward/Receive", own >= 1 && !bReady);
}

Task<> UIPopupGuildRankingReward::OnClickReceive()
{
    if (GetOwnRating() < 1)
        co_return ShowMessage(TextId::NoRatingLastWeek);
    if (!Player().Guild().HasGuildRankingReward())
        co_return ShowMessage(TextId::AlreadyReceived);
    // The reward depends on the final ratings and rank, which may be newer than the screen.
    if (!co_await Cloud().Guild().LoadAsync()) // the player is no longer a member
        co_return OnClickEsc();
    co_await Cloud().Guild().LoadRankingAsync(GuildRankingType::LAST_WEEK);
    if (!Player().Guild().HasGuildRankingReward()) // a second tap
        co_return;
    Player().Guild().SetRankingRewardWeek(GameUtil::GetWeekKey(1));
    co_await ClaimAsync({{GoodsType::CRYSTAL, Player().GuildWar().GetMyRankingReward()}}, RewardAddType::USER_GUILD);
    Refresh();
}

} // namespace lantern
