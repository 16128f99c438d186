/*
 * Pins the numbers of stored enumerations and checks the helpers that convert, list and index
 * their members. EnumName and ParseEnum translate between members and text, EnumMembers lists the
 * real members without the markers NONE and MAX, and GetDenseIndex maps scattered numbers to array
 * positions. The tests share no state and can run in any order.
 */
#include "core/AppTypes.h"
#include "core/BattleTypes.h"
#include "core/DenseEnumIndex.h"
#include "core/FeatureTypes.h"
#include "core/GoodsTypes.h"
#include "core/ScreenTypes.h"
#include "core/ShopTypes.h"
#include "core/StatTypes.h"

#include <gtest/gtest.h>
#include <set>

using namespace lantern;

// Numbers and names are stored, so a member that is lost or moved breaks every saved game.
TEST(Enumeration, StoredNumbersStay)
{
    // One number can guard many members: where members are numbered by position, losing one before
    // BOSS_RAID_COIN would turn 56 into 55, and inserting one would make it 57.
    EXPECT_EQ(ToInt(GoodsType::BOSS_RAID_COIN), 56);
    EXPECT_EQ(ToInt(PopupId::UIPopupSummonResult), 117);
    EXPECT_EQ(ToInt(PopupId::UIPopupDPS), 152);
    EXPECT_EQ(ToInt(GrowStatType::HP_RECOVER_SEAL), 48);
    EXPECT_EQ(ToInt(BonusStatType::HP_RECOVER_BOSSRAID), 27);
    EXPECT_EQ(ToInt(PassType::EVENT_DUNGEON09), 50359);
    EXPECT_EQ(ToInt(RelicEffectType::DUNGEON_ARENA_GLOBAL), 32);
    EXPECT_EQ(ToInt(StoryProgressType::BOSS_RAID_LEVELUP), 30);
    EXPECT_EQ(ToInt(GuideProgressType::AUTO_BOSS), 46);
    EXPECT_EQ(ToInt(SoundId::UI_CLOVER_GET), 33);
    EXPECT_EQ(ToInt(SkillEffectType::ACTION_DAMAGE_UP_HP_REDUCE), 13027);
    EXPECT_EQ(ToInt(NetworkErrorKind::DBGetGuildWarDBData), 320);
    EXPECT_EQ(ToInt(NetworkOpKind::SetUserDelete), 30);
    EXPECT_EQ(ToInt(RewardAddType::USER_COSTUME), 17);
    EXPECT_EQ(ToInt(BattleType::BOSS_RAID), 24);
    EXPECT_EQ(ToInt(AdBuffType::EXP), 3);
    EXPECT_EQ(ToInt(LoginType::SIMPLE_APPLE), 4);
    EXPECT_EQ(ToInt(LanguageType::Thai), 14);
    EXPECT_EQ(ToInt(ChatCountry::CHINESE), 3);
    EXPECT_EQ(ToInt(PotentialType::DODGE), 7);
    EXPECT_EQ(ToInt(GuildJoinState::APPROVAL_WAITING), 2);
    EXPECT_EQ(ToInt(GuildGrade::MASTER_SUB), 2);
}

TEST(Enumeration, NamesAndNumbersAreConverted)
{
    EXPECT_EQ(EnumName(ServerType::TAI1), "TAI1");
    EXPECT_EQ(EnumName(NetworkErrorKind::SessionExpires), "SessionExpires");
    // No member has the number 3. Such a value, perhaps from a damaged save, gives an empty name
    // and no exception.
    EXPECT_EQ(EnumName(static_cast<ServerType>(3)), "");
    EXPECT_EQ(ParseEnum<ServerType>("GLO2"), ServerType::GLO2);
    // NONE can be parsed although EnumMembers leaves it out.
    EXPECT_EQ(ParseEnum<SaveKind>("NONE"), SaveKind::NONE);
    // Names are compared with case, and text that matches no member gives an empty optional, not a
    // default member.
    EXPECT_FALSE(ParseEnum<ServerType>("glo2"));
    EXPECT_FALSE(ParseEnum<ServerType>(""));
}

TEST(Enumeration, MembersExcludeNoneAndMax)
{
    const std::vector<ServerConfigKind> expected = {ServerConfigKind::Game,
                                                    ServerConfigKind::Chat,
                                                    ServerConfigKind::ResetLevelUp,
                                                    ServerConfigKind::SevenDay,
                                                    ServerConfigKind::Guild,
                                                    ServerConfigKind::Event,
                                                    ServerConfigKind::ServerMaintenance,
                                                    ServerConfigKind::GuildRankingReward};
    // Comparing vectors checks the order of the members too.
    EXPECT_EQ(EnumMembers<ServerConfigKind>(), expected);
    EXPECT_EQ(EnumMembers<PopupId>().size(), 152u);
    // PassType has only 34 members although its numbers go beyond 50,000, so a number can't serve
    // as a count or an array index.
    EXPECT_EQ(EnumMembers<PassType>().size(), 34u);
}

TEST(Enumeration, DenseIndexesAreUniqueAndHaveNoGaps)
{
    // NONE is put in by hand because EnumMembers skips it but it has an index of its own.
    std::set<std::size_t> indexes{GetDenseIndex(SkillEffectType::NONE)};
    for (const SkillEffectType type : EnumMembers<SkillEffectType>())
        EXPECT_TRUE(indexes.insert(GetDenseIndex(type)).second) << EnumName(type);
    EXPECT_EQ(indexes.size(), DenseIndexCount<SkillEffectType>);
    // Together with uniqueness this excludes gaps: three different indexes with 2 as the largest
    // can only be 0, 1 and 2.
    EXPECT_EQ(*indexes.rbegin(), indexes.size() - 1);
    // MAX shares the place of NONE, so looking it up stays inside an array of DenseIndexCount
    // elements.
    EXPECT_EQ(GetDenseIndex(SkillEffectType::MAX), GetDenseIndex(SkillEffectType::NONE));
}
