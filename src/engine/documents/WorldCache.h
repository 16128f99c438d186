// Cache of document sizes, and of sessions whose account isn't blocked, so that not every write has to query them.
// Shared by all users of a WorldDefinition.
#pragma once

#include <chrono>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>

namespace lantern {

// A thread-safe cache whose entries live for an hour at most.
template <class Key, class Value>
class ExpiringCache
{
public:
    std::optional<Value> Find(const Key& key)
    {
        std::lock_guard lock(m_mutex);
        ClearExpired();
        const auto entry = m_entries.find(key);
        return entry == m_entries.end() ? std::nullopt : std::optional(entry->second);
    }

    void Set(const Key& key, const Value& value)
    {
        std::lock_guard lock(m_mutex);
        ClearExpired();
        m_entries.insert_or_assign(key, value);
    }

private:
    void ClearExpired()
    {
        const auto now = std::chrono::steady_clock::now();
        if (now - m_lastClear < std::chrono::hours(1))
            return;
        m_entries.clear();
        m_lastClear = now;
    }

    std::mutex m_mutex;
    std::unordered_map<Key, Value> m_entries; // guarded
    std::chrono::steady_clock::time_point m_lastClear = std::chrono::steady_clock::now();
};

struct WorldCache
{
    struct Size
    {
        int64_t change = 0; // the document's version with this size
        int64_t bytes = 0;
    };
    ExpiringCache<int64_t, Size> sizes; // by document
    ExpiringCache<std::string, bool> unblockedSessions;
};

} // namespace lantern
