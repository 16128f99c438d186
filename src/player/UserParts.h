// What of a player can be saved by itself, and which parts belong together.
#pragma once

#include "core/AppTypes.h"
#include "core/Enumeration.h"

#include <cstdint>
#include <initializer_list>

namespace lantern {

// Each part is one or a few top-level maps of the player's document. BASE goes along with every save.
LANTERN_ENUM(UserPart, NONE = -1, BASE, ONCE, STAGE_REWARD, DUNGEONS, BOSS_RAID, GROW, CHARACTERS, ARENA_GLOBAL_DECK,
             BOSS_RAID_DECK, PETS, COSTUMES, FIGURES, RELICS, CLOVER, SHOP, AD_BUFFS, PASSES, QUESTS, GUIDE, STORY,
             MISSION, ATTENDANCE, POST, RANKING_REWARD, CHAT_BLOCK, NOTICES, RECOMMEND_GAMES, ADVANCEMENT, EVENTS,
             SEVEN_DAY, GUILD, MAX);

// A set of them: `UserPart::PETS | UserPart::QUESTS`.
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

// What a delayed save of this kind writes; QUEST is the full save.
UserParts GetSavedParts(SaveKind kind);
// What is saved with a reward because of where it comes from: the claim must not be lost apart from its reward.
UserParts GetSavedParts(RewardAddType source);

} // namespace lantern
