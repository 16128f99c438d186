/*
 * Fills two scrolling lists from the current war opponent's data: the battle log and the bonus for
 * each weekday. Each screen creates its row pool once in OnCreate, then Show refills it, with a
 * callback that writes one row at a time. Nothing is copied into the screens, so each Show
 * reflects what the war service holds then.
 */
#include "features/guild/screens/GuildWarLists.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/GuildDisplay.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/TextPalette.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGuildDungeonWarBattleLog);
LANTERN_SCREEN(UIPopupGuildDungeonWarBonus);

namespace {

void ShowAttack(const View& row, const GuildWarBattleLogEntry& attack)
{
    // Null when nobody holds that position. The defender's half of the row is then hidden, while
    // the attacker, result and time still show.
    const GuildWarMember* defender = Player().GuildWar().GetOpponent().GetMemberAt(attack.GetNodeIndex());
    ShowProfile(row, attack);
    for (const char* child : {"UIPopupProfileItem2", "TextLevel2", "TextName2"})
        row.SetShown(child, defender);
    if (defender)
        ShowProfile(row, *defender, "2");
    // Node indices count from zero, but the map labels positions from 1, so node 0 is shown as 1.
    row.SetText("Index/Text", std::to_string(attack.GetNodeIndex() + 1));
    row.SetText("TextTime", FormatAge(attack.GetTime(), TextId::BattleMinutesAgo));
    row.SetShown("TitleWin", attack.GetWin());
    row.SetShown("TitleLose", !attack.GetWin());
}

} // namespace

void UIPopupGuildDungeonWarBattleLog::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = 300, .margin = 10});
}

void UIPopupGuildDungeonWarBattleLog::Show(ListScroll scroll)
{
    m_rows.Fill(Player().GuildWar().GetOpponent().GetBattleLog(), ShowAttack, scroll);
    // The count is read after Fill, so these two placeholders follow the rows just made.
    for (const char* path : {"Empty", "TextNotList"})
        SetShown(path, m_rows.GetCount() == 0);
}

void UIPopupGuildDungeonWarBonus::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = 200, .margin = 10});
}

void UIPopupGuildDungeonWarBonus::Show(ListScroll scroll)
{
    const GuildWarOpponent::Bonus& bonus = Player().GuildWar().GetOpponent().GetBonus();
    const auto showDay = [&bonus](const View& row, size_t index) {
        // Slot 0 of the array is Sunday. With seven entries, row 0 gives (0 + 1) % 7 = 1, Monday,
        // and row 6 gives 7 % 7 = 0, Sunday.
        const size_t day = (index + 1) % bonus.size(); // the week begins with Monday
        row.SetText("TextName", GameUtil::GetWeekdayName(static_cast<int>(day)));
        row.SetText("TextBonus", GetText(TextId::GuildWarBonus) + "\n" + GetText(TextId::Rating));
        row.SetText("TextValue", GameUtil::FormatThousands(bonus[day]));
        // A day with a bonus of zero is dimmed, whether it was lost or hasn't come yet.
        const bool bWon = bonus[day] > 0;
        row.SetShown("Dimmed", !bWon);
        row.SetShown("DimmedIcon", !bWon);
        row.Find<Text>("TextName").SetColour(bWon ? TextPalette::Cream : TextPalette::Quiet);
        row.Find<Text>("TextValue").SetColour(bWon ? TextPalette::Accent : TextPalette::Quiet);
    };
    m_rows.FillCount(bonus.size(), showDay, scroll);
}

} // namespace lantern
