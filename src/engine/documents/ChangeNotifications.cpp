#include "engine/documents/ChangeNotifications.h"

#include "engine/documents/DocumentPattern.h"

#include <algorithm>

namespace lantern {

bool ChangeNotifications::IsWatched(const DocumentReference& document) const
{
    return std::ranges::any_of(m_watched, [&](const auto& watched) { return Matches(watched, document); });
}

void ChangeNotifications::Announce(std::span<const DocumentChange> changes)
{
    constexpr size_t maxLength = 7000; // PostgreSQL limits notifications to 8000 bytes
    m_hasAnnounced = false;
    for (const DocumentChange& change : changes)
        if (IsWatched(change.document)) {
            const std::string name = change.document.collection + '\n' + change.document.id;
            m_sql.Notify(name.size() > maxLength ? "" : name);
            m_hasAnnounced = true;
        }
}

std::optional<std::vector<DocumentReference>> ChangeNotifications::TakeChanges() const
{
    const std::optional<std::vector<std::string>> names = m_sql.TakeNotifications();
    if (!names)
        return std::nullopt;
    std::vector<DocumentReference> documents;
    for (const std::string& name : *names) {
        const size_t end = name.find('\n');
        if (end == std::string::npos) // the name was too long
            return std::nullopt;
        documents.push_back({name.substr(0, end), name.substr(end + 1)});
    }
    return documents;
}

} // namespace lantern
