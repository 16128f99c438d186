// Cached facts about a world, so that not every write has to query them. Shared by all users of a WorldDefinition.
#pragma once

#include <chrono>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>

namespace lantern {

// Entries live for an hour at most.
template <class Key, class Value>
class ExpiringCache
{
public:
    std::optional<Value> Find(const Key& key)
    {
        std::lock_guard lock(m_mutex);
        ForgetOld();
        const auto note = m_notes.find(key);
        return note == m_notes.end() ? std::nullopt : std::optional(note->second);
    }

    void Keep(const Key& key, const Value& value)
    {
        std::lock_guard lock(m_mutex);
        ForgetOld();
        m_notes.insert_or_assign(key, value);
    }

private:
    void ForgetOld()
    {
        const auto now = std::chrono::steady_clock::now();
        if (now - m_begun < std::chrono::hours(1))
            return;
        m_notes.clear();
        m_begun = now;
    }

    std::mutex m_mutex;
    std::unordered_map<Key, Value> m_notes; // guarded
    std::chrono::steady_clock::time_point m_begun = std::chrono::steady_clock::now();
};

struct WorldCache
{
    struct Size
    {
        int64_t change = 0; // of the document's version that is so large
        int64_t bytes = 0;
    };
    ExpiringCache<int64_t, Size> sizes;            // by document
    ExpiringCache<std::string, bool> openAccounts; // by session
};

} // namespace lantern
