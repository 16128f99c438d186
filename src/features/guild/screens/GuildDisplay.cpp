/*
 * Turns guild and member data into the texts, sprites and colours of the guild screens. ShowMember
 * builds on ShowProfile and adds the tap. FormatAge and ShowLastSeen both measure with GetAge, so
 * the text changes from minutes to hours at the same second as the colour changes from green to
 * grey.
 */
#include "features/guild/screens/GuildDisplay.h"

#include "core/constants/Time.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/social/screens/UIPopupUserInfo.h"
#include "ui/shared/UIPopupProfileItem.h"
#include "ui/SpriteAtlasCache.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr Colour Green{0.435f, 0.863f, 0.478f, 1};
constexpr Colour Grey{0.659f, 0.635f, 0.831f, 1};

std::int64_t GetAge(std::int64_t time)
{
    // The added second gives a time equal to the present an age of 1, not 0.
    return GameUtil::GetServerTimeSeconds() - time + 1;
}

} // namespace

const Sprite* GetGuildMark(int index)
{
    // Indexes start at 0 and sprite names at 1, so index 0 gives Icon_Guild_Mark1.
    return GetSprite(fmt::format("Icon_Guild_Mark{}", index + 1));
}

std::string GetGuildTitle(const GuildInfo& guild)
{
    return fmt::format("Lv.{} {}", guild.GetLevel(), guild.GetGuildName());
}

const std::string& GetJoinTypeText(GuildJoinType type)
{
    return GetText(type == GuildJoinType::APPROVAL ? TextId::GuildByApproval : TextId::GuildOpenToAll);
}

std::string FormatMemberCount(const GuildInfo& guild)
{
    return fmt::format("{}/{}", guild.CountJoinedMembers(), guild.GetMaxMembers());
}

void ShowProfile(const View& view, const PublicProfile& profile, std::string_view suffix)
{
    // The suffix goes at the end of each child name: with "2", TextName becomes TextName2.
    const auto path = [suffix](std::string_view name) { return fmt::format("{}{}", name, suffix); };
    // Rows are shown repeatedly, so the component is added once and reused afterwards.
    view.Find(path("UIPopupProfileItem"))
        .GetOrAddComponent<UIPopupProfileItem>()
        .Reset(profile.GetProfileID(), profile.GetCostumeID(), profile.GetNickName());
    view.SetText(path("TextLevel"), fmt::format("Lv.{}", profile.GetLevel()));
    view.SetText(path("TextName"), profile.GetNickName());
}

void ShowMember(const View& row, const PublicProfile& profile)
{
    ShowProfile(row, profile);
    // Copies the id and server, so the tap doesn't depend on the profile still existing.
    row.SetOnClick(
        [id = profile.GetAAUID(), server = profile.GetServerType()] { ShowPopupUserInfo(id, server).Forget(); });
}

std::string FormatAge(std::int64_t time, TextId minutes)
{
    const std::int64_t seconds = GetAge(time);
    const int first = ToInt(minutes);
    // The largest unit that fits is used, and the division rounds down: an age of 7300 seconds
    // reads as 2 hours.
    if (seconds >= GameConstants::SecondsPerDay)
        return GameUtil::Format(GetText(first + 2), seconds / GameConstants::SecondsPerDay);
    if (seconds >= GameConstants::SecondsPerHour)
        return GameUtil::Format(GetText(first + 1), seconds / GameConstants::SecondsPerHour);
    // Below one minute the division gives 0, which is raised to 1.
    return GameUtil::Format(GetText(first), std::max<std::int64_t>(1, seconds / 60));
}

void ShowLastSeen(const View& row, const GuildMember& member)
{
    auto& text = row.Find<Text>("TextConnectTime");
    text.SetText(FormatAge(member.GetRefreshTime(), TextId::SeenMinutesAgo));
    text.SetColour(GetAge(member.GetRefreshTime()) < GameConstants::SecondsPerHour ? Green : Grey);
}

} // namespace lantern
