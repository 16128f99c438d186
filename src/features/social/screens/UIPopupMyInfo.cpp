/*
 * Shows the player's own profile, guild and battle stats. Refresh reads everything anew from the
 * player's data and ends with ShowStats, which computes the stats for the main deck and turns each
 * into a percentage by the table below. Reset does the same and also scrolls back to the top.
 */
#include "features/social/screens/UIPopupMyInfo.h"

#include "battle/PlayerStats.h"
#include "core/GameNumber.h"
#include "engine/ui/ScrollView.h"
#include "features/characters/CharacterCollection.h"
#include "features/guild/GuildMembership.h"
#include "features/social/screens/UIPopupMyInfoProfile.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIPopupProfileItem.h"
#include "ui/UIManager.h"

#include <cmath>

namespace lantern {

LANTERN_SCREEN(UIPopupMyInfo);

namespace {

// Stats in the order of the rows. A stat without bonuses has the value `base`, and is shown as `shownBase` percent.
struct StatRow
{
    StatType stat;
    double base;
    // Turns the difference from the base into percent: 100 for a multiplier around 1, and 1 for a
    // value that already counts in percent.
    double factor;
    double shownBase;
};
// An attack of 1.25 is shown as (1.25 - 1) * 100 + 0 = 25%. A critical rate of 6 is shown as (6 -
// 1) * 1 + 10 = 15%. The position in this table decides which text object gets the value, so a new
// stat in the middle shifts all that follow.
constexpr StatRow Stats[] = {
    {StatType::ATTACK, 1, 100, 0},         {StatType::DEFENSE, 1, 100, 0},     {StatType::HP, 1, 100, 0},
    {StatType::HP_RECOVER, 1, 100, 0},     {StatType::CRI_RATE, 1, 1, 10},     {StatType::CRI_DMG, 1, 1, 50},
    {StatType::HIT, 100, 1, 100},          {StatType::DODGE, 100, 1, 50},      {StatType::DAMAGE_UP, 1, 1, 0},
    {StatType::DAMAGE_REDUCTION, 1, 1, 0}, {StatType::CRI_RATE_DOWN, 1, 1, 0}, {StatType::CRI_DMG_DOWN, 1, 1, 0},
    {StatType::REDUCTION_RATE, 1, 1, 0},
};

} // namespace

void UIPopupMyInfo::OnCreate()
{
    m_profile = &Find("Info/UIPopupProfileItem").AddComponent<UIPopupProfileItem>();
    Bind("Info/UIPopupProfileItem", &UIPopupMyInfo::OnClickProfile);
    Bind("Info/Edit", &UIPopupMyInfo::OnClickProfile);
}

void UIPopupMyInfo::Reset()
{
    Refresh();
    Find<ScrollView>("Scroll View").ScrollTo(0, 0.05f);
}

void UIPopupMyInfo::Refresh()
{
    const PlayerProfile& profile = Player().Profile();
    const GuildMembership& guild = Player().Guild();
    m_profile->Reset(profile.GetProfileId(), profile.GetCostumeId(), profile.GetNickName());
    SetText("Info/TextLevel", fmt::format("Lv.{}", profile.GetLevel()));
    SetText("Info/TextName", profile.GetNickName());
    SetText("Info/TextStage", fmt::format("STAGE {}", profile.GetStageBest()));
    SetText("Info/TextServer", GameUtil::GetServerName(Player().GetServerType()));
    // The empty text removes the name of a guild that the player has left.
    SetText("Info/TextGuild", guild.IsInGuild() ? guild.GetGuildName() : "");
    ShowStats();
}

void UIPopupMyInfo::ShowStats()
{
    const StatBlock stats = CalcPlayerStats(Player(), Player().Characters().GetDeckMain(), false);
    int row = 0;
    for (const auto& [stat, base, factor, shownBase] : Stats) {
        // Rounded to whole percent, as the bonuses can have fractions.
        const double percent = std::round((stats[stat] - base) * factor + shownBase);
        // Counted up before use, because the text objects are numbered from 1.
        SetText(fmt::format("Scroll View/Viewport/Content/Stat/Grid2/Text ({})", ++row),
                GameUtil::FormatThousands(percent) + "%");
    }
}

void UIPopupMyInfo::OnClickProfile()
{
    Open<UIPopupMyInfoProfile>();
}

} // namespace lantern
