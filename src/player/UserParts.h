// Parts of the player's document that can be saved separately, and sets of them, which serve as dirty flags.
#pragma once

#include "core/AppTypes.h"
#include "core/Enumeration.h"

#include <cstdint>
#include <initializer_list>

namespace lantern {

// Each part is one or several top-level maps of the document. Every save includes BASE.
LANTERN_ENUM(UserPart, NONE = -1, BASE, ONCE, STAGE_REWARD, DUNGEONS, BOSS_RAID, GROW, CHARACTERS, ARENA_GLOBAL_DECK,
             BOSS_RAID_DECK, PETS, COSTUMES, FIGURES, RELICS, CLOVER, SHOP, AD_BUFFS, PASSES, QUESTS, GUIDE, STORY,
             MISSION, ATTENDANCE, POST, RANKING_REWARD, CHAT_BLOCK, NOTICES, RECOMMEND_GAMES, ADVANCEMENT, EVENTS,
             SEVEN_DAY, GUILD, MAX);

// A bit set: `UserPart::PETS | UserPart::QUESTS`.
class UserParts
{
public:
    constexpr UserParts() = default;
    constexpr UserParts(UserPart part) : m_bits(std::uint64_t(1) << ToInt(part)) {}
    constexpr UserParts(std::initializer_list<UserPart> parts)
    {
        for (const UserPart part : parts)
            m_bits |= UserParts(part).m_bits;
    }
    static constexpr UserParts All()
    {
        UserParts parts;
        parts.m_bits = (std::uint64_t(1) << ToInt(UserPart::MAX)) - 1;
        return parts;
    }

    constexpr bool Contains(UserPart part) const { return (m_bits & UserParts(part).m_bits) != 0; }
    constexpr UserParts Without(UserParts others) const
    {
        UserParts parts;
        parts.m_bits = m_bits & ~others.m_bits;
        return parts;
    }
    constexpr UserParts& operator|=(UserParts others)
    {
        m_bits |= others.m_bits;
        return *this;
    }
    constexpr bool operator==(const UserParts&) const = default;

private:
    std::uint64_t m_bits = 0;
};

constexpr UserParts operator|(UserParts one, UserParts other)
{
    return one |= other;
}
constexpr UserParts operator|(UserPart one, UserPart other)
{
    return {one, other};
}

// The parts that a debounced save of this kind writes. QUEST is the periodic save: it leaves out three parts, which are
// saved when they change.
UserParts GetSavedParts(SaveKind kind);
// The parts that record that a reward of this source was claimed. They have to be saved together with the reward.
UserParts GetSavedParts(RewardAddType source);

} // namespace lantern
