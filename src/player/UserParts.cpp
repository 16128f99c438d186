/*
 * Maps a kind of save, or the source of a reward, to the set of parts that have to be written.
 * Both functions depend on nothing but their argument, and their results are bit sets that can be
 * joined with others. A value without a case gives the empty set.
 */
#include "player/UserParts.h"

namespace lantern {

UserParts GetSavedParts(SaveKind kind)
{
    switch (kind) {
    case SaveKind::GROW:
        return UserPart::GROW | UserPart::QUESTS;
    case SaveKind::CHAR:
        return UserPart::CHARACTERS;
    case SaveKind::QUEST:
        // Starts from the full set, so a part newly added to UserPart is saved periodically unless
        // it is excluded here.
        return UserParts::All().Without({UserPart::CHAT_BLOCK, UserPart::ARENA_GLOBAL_DECK, UserPart::BOSS_RAID_DECK});
    case SaveKind::RELIC:
        return UserPart::RELICS;
    case SaveKind::PET:
        return UserPart::PETS;
    case SaveKind::DUNGEON:
        // Uses the list constructor, as operator| for two parts covers only the first pair of a
        // chain and the rest would go through the set version.
        return {UserPart::CHARACTERS, UserPart::PETS,   UserPart::FIGURES, UserPart::BOSS_RAID,
                UserPart::DUNGEONS,   UserPart::RELICS, UserPart::QUESTS};
    case SaveKind::FIGURE:
        return UserPart::FIGURES;
    default:
        return {};
    }
}

// If a part were left out here, the reward could be stored without the mark of its claim, and
// after reloading it could be claimed again. Sources that leave marks in several places therefore
// name several parts.
UserParts GetSavedParts(RewardAddType source)
{
    switch (source) {
    case RewardAddType::USER_SHOP:
        return {UserPart::SHOP, UserPart::QUESTS, UserPart::PASSES};
    case RewardAddType::USER_QUEST:
        return UserPart::QUESTS | UserPart::AD_BUFFS;
    case RewardAddType::USER_PASS:
        return UserPart::PASSES;
    case RewardAddType::USER_POST:
        return UserPart::POST;
    case RewardAddType::USER_GUIDE:
        return UserPart::GUIDE;
    case RewardAddType::USER_STORY:
        return UserPart::STORY;
    case RewardAddType::USER_NOTICE:
        return UserPart::NOTICES;
    case RewardAddType::USER_RECOMMEND_GAME:
        return UserPart::RECOMMEND_GAMES;
    case RewardAddType::USER_ONCE:
        return UserPart::ONCE;
    case RewardAddType::USER_MISSION:
        return UserPart::MISSION;
    case RewardAddType::USER_CLOVER:
        return UserPart::CLOVER;
    case RewardAddType::USER_RANKING:
        return UserPart::RANKING_REWARD;
    case RewardAddType::USER_STAGE_REWARD:
        return UserPart::STAGE_REWARD;
    case RewardAddType::USER_EVENT:
        return UserPart::EVENTS;
    case RewardAddType::USER_ONCE_SHOP:
        // A claim from this source touches both parts, so they go into one save.
        return UserPart::ONCE | UserPart::SHOP;
    case RewardAddType::USER_GUILD:
        return UserPart::GUILD;
    case RewardAddType::USER_CHAR:
        return UserPart::CHARACTERS;
    case RewardAddType::USER_COSTUME:
        return UserPart::COSTUMES;
    default:
        return {};
    }
}

} // namespace lantern
