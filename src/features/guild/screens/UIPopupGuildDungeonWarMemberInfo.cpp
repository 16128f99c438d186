/*
 * Presents one defender of the guild war and starts the attack on them. The popup keeps its own
 * copy of the defender, so before an attack it reloads the guild and compares that copy with the
 * current occupant of the position. A defender who is already beaten or under attack needs a
 * confirmation first. If the war has moved to another day or the position is empty, the popup
 * closes and the map loads again.
 */
#include "features/guild/screens/UIPopupGuildDungeonWarMemberInfo.h"

#include "cloud/CloudStoreService.h"
#include "core/GameDate.h"
#include "core/GoodsTypes.h"
#include "core/TextId.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/GuildDisplay.h"
#include "features/guild/screens/GuildTicket.h"
#include "features/guild/screens/UIPopupGuildDungeonWar.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGuildDungeonWarMemberInfo);

namespace {

GuildWarOpponent& GetWar()
{
    return Player().GuildWar().GetOpponent();
}

} // namespace

void UIPopupGuildDungeonWarMemberInfo::OnCreate()
{
    m_cards.Create(*this);
    Bind("btnEnter", &UIPopupGuildDungeonWarMemberInfo::OnClickEnter);
}

void UIPopupGuildDungeonWarMemberInfo::Reset(GuildWarMember defender)
{
    m_defender = std::move(defender);
    ShowProfile(Find("Info").GetOrAddComponent<View>(), m_defender);
    SetText("Info/TextStage", fmt::format("STAGE {}", m_defender.GetStageBest()));
    SetText("Info/TextServer", GameUtil::GetServerName(m_defender.GetServerType()));
    SetText("Info/TextGuild", GetWar().GetGuildName());
    m_cards.Show(m_defender.GetDeck().GetTeam(0));
    // The points depend on the position, not on the defender's strength, and the same number is
    // shown for both currencies.
    const std::int64_t points = GuildWarOpponent::GetPositionPoints(m_defender.GetNodeIndex());
    Find("Reward/UIGoodsItem1").GetOrAddComponent<UIGoodsItem>().Reset({GoodsType::GUILD_COIN, points});
    Find("Reward/UIGoodsItem2").GetOrAddComponent<UIGoodsItem>().Reset({GoodsType::GUILD_SEAL, points});
    // Dimming is only a hint from the data held now. OnClickEnter checks again with fresh data.
    SetShown("btnEnter/Dimmed",
             !HasGuildTicket(BattleType::GUILD_WAR) || !GetWar().HasMemberAt(m_defender.GetNodeIndex()));
    ShowGuildTicket(*this, BattleType::GUILD_WAR);
}

Task<> UIPopupGuildDungeonWarMemberInfo::OnClickEnter()
{
    if (!HasGuildTicket(BattleType::GUILD_WAR))
        co_return ShowMessage(TextId::NoTickets);
    if (!co_await Cloud().Guild().LoadAsync()) // others attack, too
        co_return ReloadMap();                 // the player was removed
    // Looked up after the load, since the load may replace the members. No wait follows, so the
    // pointer stays good for the checks below.
    const GuildWarMember* now = GetWar().GetMemberAt(m_defender.GetNodeIndex());
    // The same position can hold someone else in the next war. Comparing the days tells the two
    // wars apart.
    if (!now || now->GetDay() != m_defender.GetDay())
        co_return LeaveEndedWar();
    const bool bCleared = now->GetHp() <= 0;
    if (!bCleared && now->GetDoingBattle() <= 0)
        co_return Attack();
    // Beaten is tested before busy, so a defender with 0 HP who is still being fought brings up
    // the "cleared" question.
    UIManager::Instance().ShowPopupYesNo(GetText(bCleared ? TextId::AskAttackCleared : TextId::AskAttackBusy),
                                         [this] { Attack(); });
}

void UIPopupGuildDungeonWarMemberInfo::Attack()
{
    // Checked here as well as in OnClickEnter because the question can stay open for any length of
    // time.
    if (m_defender.GetDay() != GameUtil::GetServerDateKey()) // the question was answered after midnight
        return LeaveEndedWar();
    // The target must be set before entering, because EnterBattleAsync is given only the battle
    // type.
    GetWar().SetTarget(m_defender);
    EnterBattleAsync(BattleType::GUILD_WAR).Forget();
}

void UIPopupGuildDungeonWarMemberInfo::LeaveEndedWar()
{
    ShowMessage(TextId::NoDefenderHere);
    ReloadMap();
}

// Shows today's opponent, or closes the map if the player is no longer in the guild.
void UIPopupGuildDungeonWarMemberInfo::ReloadMap()
{
    // Closes this popup first, since its defender may no longer exist. The map may not be open,
    // hence the null check; its Reset loads the war again and closes it for a player who is no
    // longer a member.
    OnClickEsc();
    if (auto* map = Opened<UIPopupGuildDungeonWar>())
        map->Reset();
}

} // namespace lantern
