#include "features/guild/GuildMembership.h"

#include "core/GameDate.h"
#include "features/guild/GuildWarService.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerFields.h"
#include "player/PlayerProfile.h"
#include "player/ServerConfig.h"
#include "player/shared/Growth.h"

namespace lantern {

void GuildMembership::Clear()
{
    m_guildName.clear();
    m_eJoinState = GuildJoinState::NOT_JOIN;
    m_attendDate = 0;
    m_quitDate = 0;
    m_dungeonIndex = 0;
    m_rankingRewardWeek = 0;
    m_bDoingGuildWarBattle = false;
}

void GuildMembership::Tick()
{
    for (int* date : {&m_attendDate, &m_quitDate})
        GameUtil::ClampFuturePeriod(*date, GameUtil::GetServerDateKey(), GameUtil::GetDateNumberAfterDays(1));
    GameUtil::ClampFuturePeriod(m_rankingRewardWeek, GameUtil::GetWeekKey(1),
                                GameUtil::GetWeekKey(1, GameUtil::GetTomorrow()));
}

bool GuildMembership::HasLeftToday() const
{
    return m_quitDate >= GameUtil::GetServerDateKey();
}

bool GuildMembership::CanAttend() const
{
    return IsInGuild() && m_attendDate < GameUtil::GetServerDateKey();
}

bool GuildMembership::HasPendingApprovals() const
{
    const GuildMember* member = Player().GuildWar().GetMyGuildMember();
    return IsInGuild() && member && member->GetMemberGradeType() == GuildGrade::MASTER &&
           Player().GuildWar().GetGuild().CountApprovalWaiting() > 0;
}

bool GuildMembership::CanEnterGuildDungeon() const
{
    return IsInGuild() && Player().Profile().GetGoods(GoodsType::GUILD_DUNGEON_TICKET) > 0;
}

bool GuildMembership::CanEnterGuildWar() const
{
    return IsInGuild() && Player().Profile().GetGoods(GoodsType::GUILD_DUNGEON_WAR_TICKET) > 0;
}

bool GuildMembership::HasGuildShopNoti() const
{
    return IsInGuild() && Player().ShopPurchases().HasAvailableFreeProduct(ShopType::GUILD_COIN);
}

bool GuildMembership::HasGuildRankingReward() const
{
    const GuildMember* member = Player().GuildWar().GetMyGuildMember();
    return !Player().ServerConfig().IsClosed(ServerConfigKind::GuildRankingReward) && member &&
           m_rankingRewardWeek < GameUtil::GetWeekKey(1) && member->GetRatingLastWeek() > 0;
}

bool GuildMembership::HasGuildNotice() const
{
    return CanAttend() || HasPendingApprovals() || HasGuildShopNoti() || HasGuildDungeonTickets() ||
           HasGuildRankingReward();
}

std::int64_t GuildMembership::GetGuildBossStageValue() const
{
    return GetBossStage(m_dungeonIndex);
}

void GuildMembership::VisitFields(DocumentFields& document)
{
    document.Map(PlayerField::Guild, [this](DocumentFields& fields) {
        fields.Required(PlayerField::GuildName, m_guildName);
        fields.Required(PlayerField::JoinState, m_eJoinState);
        fields.Required("AttendDate", m_attendDate);
        fields.Optional("QuitDate", m_quitDate);
        fields.Optional("DungeonIndex", m_dungeonIndex);
        fields.Optional("RankingRewardWeek", m_rankingRewardWeek);
        fields.Optional("DoingGuildWarBattle", m_bDoingGuildWarBattle);
    });
}

} // namespace lantern
