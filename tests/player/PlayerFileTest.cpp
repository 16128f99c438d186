// Player files and presets.
#include "player/PlayerFile.h"

#include "core/constants/Party.h"
#include "core/constants/UnlockStages.h"
#include "DocumentDifferences.h"
#include "engine/app/CommandLine.h"
#include "engine/device/Paths.h"
#include "features/characters/CharacterCollection.h"
#include "features/growth/GrowStatData.h"
#include "player/CharDeck.h"
#include "player/PlayerPresets.h"
#include "player/PlayerProfile.h"
#include "PlayerFixture.h"

#include <fstream>

namespace lantern {
namespace {

using PlayerFileTest = PlayerFixture;

// ReadPlayerFile takes a preset name as well as a path, so both give documents that can be
// compared. Reading a name twice has to give the same document, or the comparison with the written
// file would prove nothing.
TEST_F(PlayerFileTest, FileRoundTripKeepsPlayer)
{
    const std::string file = Paths::Get().profile.string() + "-player.json";
    for (const char* name : {"starter", "late", "grown"}) {
        const Document made = ReadPlayerFile(name);
        EXPECT_EQ(FindDifference(made, ReadPlayerFile(name)), "") << "the player depends on random numbers";
        // LoadPlayer has to leave the user id alone. The id is emptied again before writing, so
        // that "me" can't show up as a difference from the preset.
        player.Profile().SetUserId("me");
        LoadPlayer(player, made);
        EXPECT_EQ(player.Profile().GetUserId(), "me");
        player.Profile().SetUserId("");
        WritePlayerFile(file, player);
        EXPECT_EQ(FindDifference(made, ReadPlayerFile(file)), "");
    }
    std::filesystem::remove(file);
}

TEST_F(PlayerFileTest, LatePresetUnlocksEveryFeature)
{
    const auto late = MakePlayerPreset("late");
    EXPECT_GE(late->Profile().GetStageBest(), GameConstants::BossRaidUnlockStage);
    EXPECT_EQ(late->Characters().CountDeckMembers(), GameConstants::TeamUnitCount);
    EXPECT_TRUE(late->ArenaGlobalDeck().AreAllDecksFilled());
    EXPECT_TRUE(late->BossRaidDeck().AreAllDecksFilled());
    // Done means that a tab had levels to take back and that the price was paid, so the preset
    // must get through all three resets in a row.
    for (const GrowTabType tab : {GrowTabType::WORLDBOSS, GrowTabType::TOTEM, GrowTabType::EMBLEM})
        EXPECT_EQ(late->GrowStats().ResetTab(tab), UpgradeResult::Done) << EnumName(tab);
    for (OwnedCharacter* hero : late->Characters().GetCharacters())
        EXPECT_TRUE(hero->IsLocked() || hero->ResetLevel() == UpgradeResult::Done) << hero->GetId();
}

TEST_F(PlayerFileTest, InvalidPlayerFilesAreRefused)
{
    const std::string file = Paths::Get().profile.string() + "-broken.json";
    // Nothing in this test has written the path yet, so this read covers a missing file.
    EXPECT_THROW(ReadPlayerFile(file), ArgumentError);
    for (const char* text : {"", "{\"AAUserData\": ", "5"}) {
        // The temporary stream is destroyed at the end of the statement, which closes the file
        // before it's read. Opening it truncates, so the texts don't mix.
        std::ofstream(file) << text;
        EXPECT_THROW(ReadPlayerFile(file), ArgumentError) << text;
    }
    std::filesystem::remove(file);
}

} // namespace
} // namespace lantern
