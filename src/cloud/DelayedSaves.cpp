#include "cloud/DelayedSaves.h"

#include "core/constants/Time.h"

#include <utility>

namespace lantern {

void DelayedSaves::Reset()
{
    m_secondsLeft.fill({});
    m_next = {};
    Schedule(SaveKind::QUEST, GameConstants::AutoSaveSeconds);
}

UserParts DelayedSaves::Tick(double seconds)
{
    UserParts due = std::exchange(m_next, {});
    for (const SaveKind kind : EnumMembers<SaveKind>()) {
        std::optional<double>& left = m_secondsLeft[kind];
        if (!left || (*left -= seconds) >= 0)
            continue;
        left.reset();
        due |= GetSavedParts(kind);
    }
    return due;
}

UserParts DelayedSaves::TakePending(UserParts parts)
{
    parts |= std::exchange(m_next, {});
    for (const SaveKind kind : EnumMembers<SaveKind>())
        if (kind != SaveKind::QUEST && m_secondsLeft[kind]) {
            m_secondsLeft[kind].reset();
            parts |= GetSavedParts(kind);
        }
    if (parts.Contains(UserPart::QUESTS)) // puts off the periodic save
        Schedule(SaveKind::QUEST, GameConstants::AutoSaveSeconds);
    return parts;
}

} // namespace lantern
