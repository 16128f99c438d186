// List of the player's records (an X macro). From it, PlayerData generates the member and accessor of each record, its
// reset and its serialization. To add a record, add a line here and include its header in PlayerData.cpp.
//
//     RECORD(accessor, class, key in the player's document, further constructor arguments...)
//
// Empty key: the record writes its keys at the top level of the document. Null: the record isn't saved with the player,
// or PlayerData::VisitBase saves it.
#pragma once

// Expands the macro passed as RECORD once for each line, so the generated declarations and calls
// follow the order of the lines. Lines carry three or four arguments, so a RECORD has to be
// variadic to take the further constructor arguments. The accessor must be unique, but a class may
// serve several records: CharDeck appears twice and is told apart by its deck name,
// ArenaOpponentList twice by its battle type. Each line but the last needs its trailing backslash,
// and a line comment inside the list would swallow the records after it, because lines are joined
// before comments are removed.
#define LANTERN_PLAYER_RECORDS(RECORD)                                                                                 \
    RECORD(Profile, PlayerProfile, nullptr)                                                                            \
    RECORD(StateFlags, UserStateFlags, "AAUserOnce")                                                                   \
    RECORD(GrowStats, GrowStatData, "")                                                                                \
    RECORD(Characters, CharacterCollection, "")                                                                        \
    RECORD(ArenaGlobalDeck, CharDeck, "", "CharArenaGlobalDeck")                                                       \
    RECORD(BossRaidDeck, CharDeck, "", "CharBossRaidDeck")                                                             \
    RECORD(Costumes, CostumeCollection, "")                                                                            \
    RECORD(Pets, PetCollection, "")                                                                                    \
    RECORD(Figures, FigureCollection, "")                                                                              \
    RECORD(ShopPurchases, ShopPurchaseState, "")                                                                       \
    RECORD(Dungeons, DungeonDataSet, "")                                                                               \
    RECORD(ArenaOpponents, ArenaOpponentList, nullptr, BattleType::ARENA)                                              \
    RECORD(ArenaGlobalOpponents, ArenaOpponentList, nullptr, BattleType::ARENA_GLOBAL)                                 \
    RECORD(AdBuffs, AdBuffState, "")                                                                                   \
    RECORD(PassProgress, EventPassProgress, "")                                                                        \
    RECORD(Quests, QuestProgressBook, "")                                                                              \
    RECORD(Guide, GuideProgress, "")                                                                                   \
    RECORD(Story, StoryProgress, "")                                                                                   \
    RECORD(GuideMission, GuideMissionTracker, "")                                                                      \
    RECORD(Attendance, AttendanceState, "")                                                                            \
    RECORD(PostBox, PostBox, "")                                                                                       \
    RECORD(Chat, ChatData, "")                                                                                         \
    RECORD(TimedRewards, TimedRewardList, "")                                                                          \
    RECORD(RecommendGames, RecommendGameList, "")                                                                      \
    RECORD(Advancement, AdvancementProgress, "")                                                                       \
    RECORD(Relics, RelicCollection, "")                                                                                \
    RECORD(Events, EventStatus, "")                                                                                    \
    RECORD(SevenDay, SevenDayState, "")                                                                                \
    RECORD(Clover, CloverState, "")                                                                                    \
    RECORD(Rankings, RankingService, "")                                                                               \
    RECORD(Adventure, AdventureProgress, "AdventureData")                                                              \
    RECORD(Tower, TowerProgress, "TowerData")                                                                          \
    RECORD(TowerChar, TowerCharProgress, "TowerCharData")                                                              \
    RECORD(StageDrop, StageDropProgress, "StageRewardData")                                                            \
    RECORD(Training, TrainingRewardTrack, "TrainingData")                                                              \
    RECORD(TouchDungeon, TouchRewardTrack, "TouchDungeonData")                                                         \
    RECORD(AvoidDungeon, AvoidDungeonRecord, "AvoidDungeonData")                                                       \
    RECORD(HotTime, HotTimeState, nullptr)                                                                             \
    RECORD(Guild, GuildMembership, "")                                                                                 \
    RECORD(BossRaidDice, BossRaidDiceRoll, "")                                                                         \
    RECORD(GuildWar, GuildWarService, nullptr)
