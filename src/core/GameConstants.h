// Numbers and names that the whole game agrees on. What may change from one release to the next stands in the tables.
#pragma once

#include "engine/scene/Geometry.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace lantern::GameConstants {

inline constexpr int SecondsPerHour = 3600;
inline constexpr int SecondsPerDay = 24 * SecondsPerHour;

// --- folders of what is loaded by path ---

inline constexpr std::string_view ResPathChar = "Char";
inline constexpr std::string_view ResPathMap = "Map";
inline constexpr std::string_view ResPathSound = "Sound";
inline constexpr std::string_view ResPathSoundEffect = "Sound/Effect";
inline constexpr std::string_view ResPathEffect = "Effect";
inline constexpr std::string_view ResPathUIMain = "UI/Main";
inline constexpr std::string_view ResPathUIBattle = "UI/Battle";
inline constexpr std::string_view ResPathUICommon = "UI/Common";
inline constexpr std::string_view ResPathUIPopup = "UI/Popup";

// --- clips of a fighter ---

inline constexpr std::string_view AnimIdle = "Idle";
inline constexpr std::string_view AnimRun = "Run";
inline constexpr std::string_view AnimDamage = "Damage";
inline constexpr std::string_view AnimStun = "Idle"; // who is stunned stands still
inline constexpr std::string_view AnimWin = "Win";
inline constexpr std::string_view AnimDie = "Die";
inline constexpr std::string_view AnimPhase = "Phase"; // a boss changes its shape
inline constexpr std::string_view AnimSkill01 = "Skill01";
inline constexpr std::string_view AnimSkill02 = "Skill02";
inline constexpr std::string_view AnimSkill03 = "Skill03";
inline constexpr std::string_view AnimSkill04 = "Skill04";
inline constexpr std::string_view AnimSkill05 = "Skill05";

// --- sprites that belong to no goods and no stat ---

inline constexpr std::string_view IconBuffName = "IconBuff";
inline constexpr std::string_view IconShopAd = "Shop_AD";
inline constexpr std::string_view IconStatGrow = "Icon_Stat_Grow";
inline constexpr std::string_view IconBossRaidCard = "Icon_BossRaid_Card";
inline constexpr std::string_view IconCloverDrop = "Icon_Clover_Drop";

// --- parties and decks ---

inline constexpr int TopRarity = 4;      // from here on: potential, weapons, ifrit, fame
inline constexpr int TeamUnitCount = 16; // fighters that a party can have
inline constexpr int CharDeckCount = 10; // decks of the lobby
inline constexpr int DeckSlotCount = 25; // places of a formation
inline constexpr int DeckMemberLimit = 10;
inline constexpr int ArenaDeckCount = 3;
inline constexpr std::array StartCharacterIds = {40001, 40002, 40003, 40004, 40005};
// Best stages that open the sixth to the sixteenth place of the party.
inline constexpr std::array SlotUnlockStages = {100, 300, 500, 1000, 10000, 20000, 30000, 40000, 50000, 60000, 70000};

// Five by five places: one x for each row, and the other coordinate within it.
constexpr std::array<Vec3, DeckSlotCount> MakeFormation(std::array<float, 5> rows, std::array<float, 5> places,
                                                        bool onGround)
{
    std::array<Vec3, DeckSlotCount> positions;
    for (std::size_t slot = 0; slot < positions.size(); ++slot) {
        const float place = places[slot % 5];
        positions[slot] = onGround ? Vec3{rows[slot / 5], 0, place} : Vec3{rows[slot / 5], place, 0};
    }
    return positions;
}
// In battle, and on a deck's screen those of the models and of the markers below them.
inline constexpr auto FormationPositions = MakeFormation({3, 1.5f, 0, -1.5f, -3}, {0, 1.5f, -1.5f, 3, -3}, true);
inline constexpr auto DeckViewPositions =
    MakeFormation({3.4f, 1.7f, 0, -1.7f, -3.4f}, {0.15f, 1.3f, -1.1f, 2.5f, -2.3f}, false);
inline constexpr auto DeckSlotUIPositions = MakeFormation({340, 170, 0, -170, -340}, {0, 120, -120, 240, -240}, false);

// --- battle ---

inline constexpr int StageMonsterCount = 20; // enemies of a wave
inline constexpr int WaveCount = 4;
inline constexpr int TowerWaveUnitCount = 6;
inline constexpr int BossRetryLimit = 5;
inline constexpr std::int64_t StageBossReadyScore = 0;
inline constexpr int ReviewOfferMinValue = 20;

// Enemies to defeat before a stage is won.
inline constexpr int ClearScoreGoldExpDungeon = 40; // the break-through dungeon's too
inline constexpr int ClearScoreRelicDungeon = 1;    // the ifrit dungeon's too
inline constexpr int ClearScoreTotemDungeon = 3;
inline constexpr int ClearScoreFigureDungeon = 9;
inline constexpr int ClearScoreAdventure = StageMonsterCount * WaveCount; // treasure of pets and daily dungeon too
inline constexpr int ClearScoreTower = TowerWaveUnitCount * WaveCount;
inline constexpr int ClearScoreTowerChar = 3;
inline constexpr int ClearScoreEventDungeon = 10;
inline constexpr int ClearScoreBossRaid = 3;

// Seconds.
inline constexpr float TimeLimitStageBoss = 20;    // and the boss raid
inline constexpr float TimeLimitShortDungeon = 20; // touch and break-through dungeon
inline constexpr float TimeLimitDungeon = 40;
inline constexpr float TimeLimitArena = 40;

// Stats before any growth.
inline constexpr double BaseHit = 100;
inline constexpr double BaseDodge = 50;
inline constexpr double BaseCriRate = 10;
inline constexpr double BaseCriDmg = 50;
inline constexpr double PowerFactor = 0.1;

inline constexpr float PlayerMoveSpeed = 8; // own party and pet
inline constexpr float DuelMoveSpeed = 10;  // enemies that are another player's party
inline constexpr float EnemyMoveSpeed = 5;
inline constexpr float FieldHalfSize = 15;
inline constexpr float BigBossScale = 2;

inline constexpr std::array FigureDungeonCharIds = {40402, 40417, 40409, 40001, 40406, 40413, 40411, 40412, 40005};
inline constexpr std::array DailyDungeonCharIds = {
    40001, 40002, 40003, 40004, 40005, 40101, 40102, 40103, 40104, 40105, 40201, 40202, 40203, 40204, 40205,
    40301, 40302, 40303, 40304, 40305, 40401, 40402, 40403, 40404, 40405, 40406, 40407, 40408, 40409, 40410,
    40411, 40412, 40413, 40414, 40415, 40416, 40417, 40418, 40419, 40420, 40421, 40422, 40424, 40425, 40426};

// --- camera of the battle ---

inline constexpr Vec3 CameraTilt = {45, 0, 0};
// From the party to the camera. Long screens see more of the road.
inline Vec3 CameraOffset = {0, 14, -15};
inline Vec3 CameraOffsetTilted = {0, 11.5f, -17};
void SetupCameraPositions(int screenWidth, int screenHeight);

// In degrees, for the zoom that the player has chosen (0.7 is the nearest).
constexpr float GetCameraFieldOfView(float zoom)
{
    return (zoom - 0.7f) * 25 + 60;
}

// --- colours ---

inline constexpr std::array<Colour, TopRarity + 1> RarityColors = {{{0.875f, 0.894f, 0.949f, 1},
                                                                    {0.435f, 0.863f, 0.478f, 1},
                                                                    {0.345f, 0.706f, 1, 1},
                                                                    {0.780f, 0.482f, 1, 1},
                                                                    {1, 0.690f, 0.180f, 1}}};
inline constexpr Colour CardBarShortColor = {0.373f, 0.914f, 0.949f, 1}; // too few cards
inline constexpr Colour CardBarReadyColor = {0.847f, 0.482f, 1, 1};

// --- growth of heroes, pets and figures ---

inline constexpr int CharSkillEntryCount = 3;
inline constexpr int CharTranscendMax = 10;
inline constexpr int PetTranscendMax = 10;
inline constexpr int CostumeTranscendMax = 3;
inline constexpr int CostumeCraftCost = 22000;
inline constexpr double CostumeBonusFactor = 3;
inline constexpr int FameLevelStep = 10; // levels of fame for each ascension
inline constexpr int PotentialSlotCount = 10;
inline constexpr std::array<float, 5> PotentialGradeRates = {37, 30, 20, 10, 3}; // per cent
inline constexpr int FigureCardStep = 5;
inline constexpr std::array FigureSummonRates = {30, 25, 20, 15, 10}; // per cent
inline constexpr int LevelStatCapStep = 5000;
inline constexpr int ResetCostCrystal = 5000; // of every reset
inline constexpr int RelicCopyCrystal = 100;  // for a copy of a finished relic
inline constexpr int BossRaidDiceCount = 5;
inline constexpr int BossRaidRollCost = 100;

// --- summons and games of chance ---

inline constexpr int SummonLevelMax = 10;
inline constexpr int DailyAdSummonCount = 3;  // of heroes, pets and clovers each
inline constexpr int StandardCeiling = 2000;  // summons on the standing banner up to a hero of one's choice
inline constexpr int PickUpCeiling = 3000;    // the same on featured banners
inline constexpr int PickUpStepLimit = 20000; // from here on a featured banner works by its ceiling
inline constexpr float PickUpProbability = 50;
inline constexpr int DiceBoardCellCount = 16;
inline constexpr int RouletteSlotCount = 15;
inline constexpr int CloverDrawCost = 100;

// --- dungeons ---

inline constexpr std::int64_t DungeonRewardMultiplier = 150;
inline constexpr int TicketRechargeSeconds = 14400;
inline constexpr int DailyDungeonTicketRefill = 2;
inline constexpr int BossRaidTicketRefill = 2;
inline constexpr int AdventureChapterCount = 80;
inline constexpr int AdventureViewSlotCount = 10; // stages of a chapter
inline constexpr int EventDungeonStageCount = 10;
inline constexpr int TrainingStepReward = 1000;
inline constexpr int TouchStepReward = 50;
inline constexpr int AvoidStepReward = 50;
inline constexpr int AvoidCloverCap = 1000; // a day

// --- arena, guild, chat ---

inline constexpr int ArenaRatingWindow = 300;
inline constexpr int RankingKindCount = 4;
inline constexpr std::array TierThresholds = {0,    100,  300,  600,  1000, 1500, 2000, 2500, 3000, 3500,
                                              4000, 4500, 5000, 5500, 6000, 6500, 7000, 8000, 9000, 10000};
inline constexpr int TopTier = static_cast<int>(TierThresholds.size());
inline constexpr std::array RankingRewardTable = {5000, 4500, 4000, 3500, 3200, 2900, 2600, 2300, 2000};
inline constexpr int GuildCreateCost = 30000;
inline constexpr int GuildMarkCount = 7;
inline constexpr int GuildAttendReward = 500; // coins, experience and rating alike
inline constexpr int GuildLevelLimit = 10;
inline constexpr int GuildWarSlotCount = 10;
inline constexpr int GuildHandOverSeconds = 7 * SecondsPerDay; // a master who is away so long can be replaced
inline constexpr int ChatBlockLimit = 20;
inline constexpr std::string_view DefaultNickName = "No Name";

// --- guide, events, shop ---

inline constexpr int FirstGuideId = 81001;
inline constexpr int GuideEndId = 81082; // the guide is over here
inline constexpr int FirstGuideMissionId = 82001;
inline constexpr int GuideMissionCrystalReward = 3000;
inline constexpr int SevenDayCount = 7;
inline constexpr int SevenDayStartDeadline = 20301231; // last day to start
inline constexpr int PassTabCount = 10;
inline constexpr int AdBuffMaxLevel = 200;
inline constexpr int HotTimeCrystal = 5000; // paid with the hot-time product
inline constexpr int ProductIdMonthHotTime = 50401;
inline constexpr int ProductIdMonthCrystal = 50404;
inline constexpr int ProductIdMonthDungeon = 50405;

// --- saving, and time away ---

inline constexpr float AutoSaveSeconds = 1200;
inline constexpr int IdleKillRate = 5; // kills for each unit of a stage's gold
inline constexpr int DataVersion = 57; // number of the one-time reset of old data

// --- best stages that open something ---

inline constexpr int DailyDungeonUnlockStage = 100;
inline constexpr int InviteFriendStage = 100;
inline constexpr int TreasureCharUnlockStage = 200; // and the avoid dungeon
inline constexpr int TrainingUnlockStage = 300;
inline constexpr int RelicUnlockStage = 500; // and the rewards of the stage and world boss rankings
inline constexpr int PetUnlockStage = 1000;
inline constexpr int AdvancementUnlockStage = 1000;
inline constexpr int TowerCharUnlockStage = 1500;
inline constexpr int ArenaUnlockStage = 2000; // and potential
inline constexpr int IfritUnlockStage = 3000;
inline constexpr int TotemUnlockStage = 5000;
inline constexpr int FigureUnlockStage = 7000;
inline constexpr int GuildUnlockStage = 8000; // and emblem and seal
inline constexpr int BreakThroughUnlockStage = 10000;
inline constexpr int ArenaGlobalUnlockStage = 12000; // and fame
inline constexpr int BossRaidUnlockStage = 14000;

// --- pages, addresses and services of this edition, from edition.json; empty where there is none ---

inline std::string CommunityUrl;     // for Korean players
inline std::string CommunityChatUrl; // for all others
inline std::string TermsUrl;
inline std::string StorePageUrl;
inline std::string PlayServicesStoreUrl;
inline std::string SupportMail;
inline std::string RewardedAdUnitId;
inline std::string TimeServiceUrl;

} // namespace lantern::GameConstants

namespace lantern::GameUtil {

// Damage texts.
inline constexpr Colour ColorRed = {0.75f, 0, 0, 0.85f};
inline constexpr Colour ColorGreen = {0, 0.81f, 0.12f, 0.85f};
inline constexpr Colour ColorBlue = {0, 0.17f, 0.81f, 0.85f};

} // namespace lantern::GameUtil
