#include "features/guild/GuildInfo.h"

#include <algorithm>

namespace lantern {

GuildMember* GuildInfo::FindMember(const std::string& memberKey)
{
    const auto found = std::ranges::find(m_members, memberKey, &GuildMember::GetMemberKey);
    return found != m_members.end() ? &*found : nullptr;
}

const GuildMember* GuildInfo::FindMember(const std::string& memberKey) const
{
    return const_cast<GuildInfo*>(this)->FindMember(memberKey);
}

int GuildInfo::CountJoinedMembers() const
{
    return static_cast<int>(std::ranges::count_if(m_members, &GuildMember::IsJoined));
}

int GuildInfo::CountApprovalWaiting() const
{
    return static_cast<int>(
        std::ranges::count(m_members, GuildJoinState::APPROVAL_WAITING, &GuildMember::GetJoinState));
}

} // namespace lantern
