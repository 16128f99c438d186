/*
 * Draws the war map from the opponent data and keeps that data current when the server's day
 * changes. Reset starts a load and draws what is already held; when the load ends, the map is
 * drawn again, or closed if the player isn't a member. Refresh also starts a load if the shown war
 * belongs to another day, limited by the time of the last request. Clicking a defender fetches
 * their saved party and opens the detail popup with it.
 */
#include "features/guild/screens/UIPopupGuildDungeonWar.h"

#include "cloud/CloudStoreService.h"
#include "core/constants/Party.h"
#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/GuildDisplay.h"
#include "features/guild/screens/GuildTicket.h"
#include "features/guild/screens/GuildWarLists.h"
#include "features/guild/screens/UIPopupGuildDungeonWarMemberInfo.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/TextPopup.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGuildDungeonWar);

namespace {

constexpr Colour Empty{0.5f, 0.5f, 0.5f, 1}; // a position without a defender

std::string GetItemPath(int position)
{
    // Positions count from zero in code and from 1 in the layout: position 0 is item (1), and
    // position 9 is item (10).
    return fmt::format("Map/Item/UIPopupGuildDungeonWarItem ({})", position + 1);
}

// For members who have never fought in the arena, and so have no saved party.
ArenaUserEntry MakeDefaultParty(const std::string& name)
{
    ArenaUserEntry party;
    party.SetNickName(name);
    // A one-hero party at level 1 with every stat at 1, so the detail popup has a card to show.
    ArenaUserCharEntry& hero = party.GetTeam(0).front();
    hero.SetCharId(GameConstants::StartCharacterIds.front());
    hero.SetLevel(1);
    for (const StatType stat : EnumMembers<StatType>())
        hero.SetStat(stat, 1);
    return party;
}

// Covers the map while the war loads.
struct LoadingOverlay
{
    // Tied to scope, so the overlay also goes away if the awaited load throws. Copying is deleted
    // because a second destructor would hide it too early.
    explicit LoadingOverlay(View& screen) : screen(screen) { screen.SetShown("Load", true); }
    ~LoadingOverlay() { screen.SetShown("Load", false); }
    LoadingOverlay(const LoadingOverlay&) = delete;
    View& screen;
};

} // namespace

void UIPopupGuildDungeonWar::OnCreate()
{
    for (int position = 0; position < GameConstants::GuildWarSlotCount; ++position) {
        Bind(GetItemPath(position), &UIPopupGuildDungeonWar::OnClickItem, position);
        SetText(GetItemPath(position) + "/Index/Text", std::to_string(position + 1));
    }
    Find<Button>("btnDesc").SetOnClick([] { Open<UIPopupGuildDungeonWarDesc>(); });
    Find<Button>("BtnBattleLog").SetOnClick([] { Open<UIPopupGuildDungeonWarBattleLog>(); });
    Find<Button>("BtnBonus").SetOnClick([] { Open<UIPopupGuildDungeonWarBonus>(); });
}

void UIPopupGuildDungeonWar::Reset()
{
    // LoadAsync stamps m_requestedAt before its first wait, and Refresh consults that stamp before
    // it starts a load of its own.
    LoadAsync().Forget();
    Refresh();
}

Task<> UIPopupGuildDungeonWar::LoadAsync()
{
    m_requestedAt = GameUtil::GetServerTimeSeconds();
    // Taken before the wait on purpose. If the request leaves just before midnight and the answer
    // comes after it, m_day keeps the old date and the next Refresh sees that the war may be out
    // of date.
    const int day = GameUtil::GetServerDateKey();
    bool bMember = false;
    {
        // The inner block ends the overlay before the screen is closed or redrawn.
        const LoadingOverlay loading(*this);
        bMember = co_await Cloud().GuildWar().VisitAsync();
    }
    if (!bMember)
        co_return OnClickEsc();
    // Set only after a successful load. After a failure the date still differs, so a later Refresh
    // can try again.
    m_day = day;
    Refresh();
}

void UIPopupGuildDungeonWar::Refresh()
{
    // The request time limits retries. Without it, each Refresh during a pending or failed load
    // would send another request.
    if (m_day != GameUtil::GetServerDateKey() && Cloud().Requests().MayRequestAgain(m_requestedAt)) // the next war
        LoadAsync().Forget();
    const GuildWarOpponent& war = Player().GuildWar().GetOpponent();
    SetShown("Title/GuildMark", !war.GetGuildName().empty());
    Find<Image>("Title/GuildMark").SetSprite(GetGuildMark(war.GetMarkIndex()));
    SetText("Title/Text", war.GetGuildName());
    SetText("Goods/Text", GameUtil::FormatThousands(Player().Profile().GetGoods(GoodsType::GUILD_COIN)));
    ShowGuildTicket(*this, BattleType::GUILD_WAR);
    for (int position = 0; position < GameConstants::GuildWarSlotCount; ++position)
        ShowPosition(war, position);
    for (int line = 0; line < GuildWarOpponent::LineCount; ++line)
        ShowLine(war, line);
}

void UIPopupGuildDungeonWar::ShowPosition(const GuildWarOpponent& war, int position) const
{
    const View& item = Find(GetItemPath(position)).GetOrAddComponent<View>();
    const GuildWarMember* member = war.GetMemberAt(position);
    // Three states follow from these two values. An empty position shows a grey "Clear" without a
    // mark, a defender with HP left shows "Bg", and a beaten one shows "Clear" in its normal
    // colour with "ClearMark".
    const bool bUndefeated = member && member->GetHp() > 0;
    for (const char* child : {"UIPopupProfileItem", "TextLevel", "TextName"})
        item.SetShown(child, member);
    if (member)
        ShowProfile(item, *member);
    item.SetShown("Bg", bUndefeated);
    item.SetShown("Clear", !bUndefeated);
    for (const char* image : {"Clear", "Clear/Paper"})
        item.Find<Image>(image).SetColour(member ? Colour() : Empty);
    item.SetShown("ClearMark", member && !bUndefeated);
    // bUndefeated implies a member, so the pointer is read only when it isn't null.
    item.SetShown("AttackMark", bUndefeated && member->GetDoingBattle() > 0);
}

void UIPopupGuildDungeonWar::ShowLine(const GuildWarOpponent& war, int line) const
{
    const bool bCleared = war.IsLineCleared(line);
    const std::string path = fmt::format("Map/Bonus/UIPopupGuildDungeonWarLine ({})", line + 1);
    SetShown(path + "/Rays", bCleared);
    SetShown(path + "/DimmedLine", !bCleared);
    SetShown(path + "/DimmedBg", !bCleared);
}

Task<> UIPopupGuildDungeonWar::OnClickItem(int position)
{
    const GuildWarMember* member = Player().GuildWar().GetOpponent().GetMemberAt(position);
    if (!member)
        co_return;
    // Copied because a reload during the wait below could replace the war's members and leave the
    // pointer dangling.
    GuildWarMember defender = *member;
    // The default stands unless a saved party arrives, which is then parsed over it.
    ArenaUserEntry party = MakeDefaultParty(defender.GetNickName());
    if (const auto saved = co_await Cloud().Arena().GetUserAsync(defender.GetAAUID(), defender.GetServerType()))
        party.Parse(*saved, defender.GetRating());
    defender.SetDeck(std::move(party));
    Open<UIPopupGuildDungeonWarMemberInfo>(std::move(defender));
}

} // namespace lantern
