#include "features/guild/screens/UIPopupGuildDungeonWarMemberInfo.h"

#include "cloud/CloudStoreService.h"
#include "features/characters/OwnedCharacter.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/GuildLooks.h"
#include "features/guild/screens/GuildTicket.h"
#include "player/shared/StableSort.h"
#include "tables/GameText.h"
#include "tables/HeroRows.h"
#include "ui/pieces/UIGoodsItem.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <memory>
#include <tuple>

namespace lantern {

LANTERN_SCREEN(UIPopupGuildDungeonWarMemberInfo);

namespace {

GuildWarOpponent& GetWar()
{
    return Player().GuildWar().GetOpponent();
}

std::unique_ptr<OwnedCharacter> MakeHero(const CharacterRow& row, const ArenaUserCharEntry& entry)
{
    auto hero = std::make_unique<OwnedCharacter>(Player());
    hero->Init(row.GetId(), row);
    hero->SetCostumeId(entry.GetCostumeId());
    hero->SetLevel(entry.GetLevel());
    hero->SetTranscend(entry.GetTranscend());
    hero->GetIfrit().SetLevel(entry.GetIfritLevel());
    return hero;
}

} // namespace

void UIPopupGuildDungeonWarMemberInfo::OnCreate()
{
    m_cards.Create(*this, "MainTab1/Scroll View/Viewport/Content/UIPopupCharItem",
                   {.columns = 5, .pitch = 220, .margin = 20, .least = 240});
    Bind("btnEnter", &UIPopupGuildDungeonWarMemberInfo::OnClickEnter);
}

void UIPopupGuildDungeonWarMemberInfo::Reset(GuildWarMember defender)
{
    m_defender = std::move(defender);
    ShowPerson(Find("Info").GetOrAddComponent<View>(), m_defender);
    SetText("Info/TextStage", fmt::format("STAGE {}", m_defender.GetStageBest()));
    SetText("Info/TextServer", GameUtil::GetServerName(m_defender.GetServerType()));
    SetText("Info/TextGuild", GetWar().GetGuildName());
    ShowParty();
    const std::int64_t points = GuildWarOpponent::GetPositionPoints(m_defender.GetNodeIndex());
    Find("Reward/UIGoodsItem1").GetOrAddComponent<UIGoodsItem>().Reset({GoodsType::GUILD_COIN, points});
    Find("Reward/UIGoodsItem2").GetOrAddComponent<UIGoodsItem>().Reset({GoodsType::GUILD_SEAL, points});
    SetShown("btnEnter/Dimmed",
             !HasGuildTicket(BattleType::GUILD_WAR) || !GetWar().HasMemberAt(m_defender.GetNodeIndex()));
    ShowGuildTicket(*this, BattleType::GUILD_WAR);
}

void UIPopupGuildDungeonWarMemberInfo::ShowParty()
{
    const ArenaUserEntry::Team& team = m_defender.GetDeck().GetTeam(0);
    std::vector<std::unique_ptr<OwnedCharacter>> heroes;
    for (const CharacterRow& row : Tables().GetCharacters())
        if (const auto entry = std::ranges::find(team, row.GetId(), &ArenaUserCharEntry::GetCharId);
            entry != team.end() && row.IsPlayer())
            heroes.push_back(MakeHero(row, *entry));
    StableSort(heroes, [](const auto& one, const auto& other) {
        return std::tuple(one->GetLevel(), one->GetRarity()) > std::tuple(other->GetLevel(), other->GetRarity());
    });
    m_cards.Fill(heroes, [](UIPopupCharItem& card, const auto& hero) {
        card.Reset(*hero);
        card.SetUnEquipChar();
        card.SetOnClick({}); // it isn't ours to look after
    });
}

Task<> UIPopupGuildDungeonWarMemberInfo::OnClickEnter()
{
    if (!HasGuildTicket(BattleType::GUILD_WAR))
        co_return ShowMessage(TextId::NoTickets);
    co_await Cloud().Guild().LoadAsync(); // others attack, too
    const GuildWarMember* now = GetWar().GetMemberAt(m_defender.GetNodeIndex());
    if (!now)
        co_return ShowMessage(TextId::NoDefenderHere);
    const bool bCleared = now->GetHp() <= 0;
    if (!bCleared && now->GetDoingBattle() <= 0)
        co_return Attack();
    UIManager::Instance().ShowPopupYesNo(GetText(bCleared ? TextId::AskAttackCleared : TextId::AskAttackBusy),
                                         [this] { Attack(); });
}

void UIPopupGuildDungeonWarMemberInfo::Attack()
{
    GetWar().SetTarget(m_defender);
    EnterBattleAsync(BattleType::GUILD_WAR).Forget();
}

} // namespace lantern
