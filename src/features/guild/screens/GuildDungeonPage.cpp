/*
 * Links each dungeon card to its screen and draws the ticket for its battle type. OnCreate and
 * Refresh walk the same table, so one entry there supplies both the button and the ticket.
 */
#include "features/guild/screens/GuildDungeonPage.h"

#include "battle/BattleModeManager.h"
#include "core/TextId.h"
#include "features/guild/screens/GuildTicket.h"
#include "ui/UIManager.h"

#include <array>

namespace lantern {

namespace {

struct GuildDungeon
{
    const char* card;
    BattleType type;
    PopupId screen;
};

constexpr std::array Dungeons = {
    GuildDungeon{"Scroll View/Viewport/Content/UIPopupGuildDungeonItem (1)", BattleType::GUILD_BOSS,
                 PopupId::UIPopupGuildDungeonBoss},
    GuildDungeon{"Scroll View/Viewport/Content/UIPopupGuildDungeonItem (2)", BattleType::GUILD_WAR,
                 PopupId::UIPopupGuildDungeonWar},
};

} // namespace

void GuildDungeonPage::OnCreate()
{
    // The callback may keep a reference to the entry, because the table has static storage.
    for (const GuildDungeon& dungeon : Dungeons)
        Find<Button>(dungeon.card).SetOnClick([&dungeon] {
            // Tested at the tap, since a battle may have begun after the page was built.
            if (BattleModeManager::Get().IsInDungeon())
                ShowMessage(TextId::BattleInProgress);
            else
                UIManager::Instance().OpenScreen(dungeon.screen);
        });
}

void GuildDungeonPage::Refresh(ListScroll /*scroll*/)
{
    for (const GuildDungeon& dungeon : Dungeons)
        ShowGuildTicket(Find(dungeon.card).GetOrAddComponent<View>(), dungeon.type);
}

} // namespace lantern
