// List of the player's records (an X macro). From it, PlayerData generates the member and accessor of each record, its
// reset and its serialization. To add a record, add a line here and include its header in PlayerData.cpp.
//
//     RECORD(accessor, class, part of the document, key there, further constructor arguments...)
//
// Empty key: the record writes its keys at the top level of the document. Part NONE: the record isn't saved with the
// player, or PlayerData::VisitBase saves it.
#pragma once

#define LANTERN_PLAYER_RECORDS(RECORD)                                                                                 \
    RECORD(Profile, PlayerProfile, NONE, "")                                                                           \
    RECORD(StateFlags, UserStateFlags, ONCE, "AAUserOnce")                                                             \
    RECORD(GrowStats, GrowStatData, GROW, "")                                                                          \
    RECORD(Characters, CharacterCollection, CHARACTERS, "")                                                            \
    RECORD(ArenaGlobalDeck, CharDeck, ARENA_GLOBAL_DECK, "", "CharArenaGlobalDeck")                                    \
    RECORD(BossRaidDeck, CharDeck, BOSS_RAID_DECK, "", "CharBossRaidDeck")                                             \
    RECORD(Costumes, CostumeCollection, COSTUMES, "")                                                                  \
    RECORD(Pets, PetCollection, PETS, "")                                                                              \
    RECORD(Figures, FigureCollection, FIGURES, "")                                                                     \
    RECORD(ShopPurchases, ShopPurchaseState, SHOP, "")                                                                 \
    RECORD(Dungeons, DungeonDataSet, DUNGEONS, "")                                                                     \
    RECORD(ArenaOpponents, ArenaOpponentList, NONE, "", BattleType::ARENA)                                             \
    RECORD(ArenaGlobalOpponents, ArenaOpponentList, NONE, "", BattleType::ARENA_GLOBAL)                                \
    RECORD(AdBuffs, AdBuffState, AD_BUFFS, "")                                                                         \
    RECORD(PassProgress, EventPassProgress, PASSES, "")                                                                \
    RECORD(Quests, QuestProgressBook, QUESTS, "")                                                                      \
    RECORD(Guide, GuideProgress, GUIDE, "")                                                                            \
    RECORD(Story, StoryProgress, STORY, "")                                                                            \
    RECORD(GuideMission, GuideMissionTracker, MISSION, "")                                                             \
    RECORD(Attendance, AttendanceState, ATTENDANCE, "")                                                                \
    RECORD(PostBox, PostBox, POST, "")                                                                                 \
    RECORD(Chat, ChatData, CHAT_BLOCK, "")                                                                             \
    RECORD(TimedRewards, TimedRewardList, NOTICES, "")                                                                 \
    RECORD(RecommendGames, RecommendGameList, RECOMMEND_GAMES, "")                                                     \
    RECORD(Advancement, AdvancementProgress, ADVANCEMENT, "")                                                          \
    RECORD(Relics, RelicCollection, RELICS, "")                                                                        \
    RECORD(Events, EventStatus, EVENTS, "")                                                                            \
    RECORD(SevenDay, SevenDayState, SEVEN_DAY, "")                                                                     \
    RECORD(Clover, CloverState, CLOVER, "")                                                                            \
    RECORD(Rankings, RankingService, RANKING_REWARD, "")                                                               \
    RECORD(Adventure, AdventureProgress, DUNGEONS, "AdventureData")                                                    \
    RECORD(Tower, TowerProgress, DUNGEONS, "TowerData")                                                                \
    RECORD(TowerChar, TowerCharProgress, DUNGEONS, "TowerCharData")                                                    \
    RECORD(StageDrop, StageDropProgress, STAGE_REWARD, "StageRewardData")                                              \
    RECORD(Training, TrainingRewardTrack, DUNGEONS, "TrainingData")                                                    \
    RECORD(TouchDungeon, TouchRewardTrack, DUNGEONS, "TouchDungeonData")                                               \
    RECORD(AvoidDungeon, AvoidDungeonRecord, DUNGEONS, "AvoidDungeonData")                                             \
    RECORD(HotTime, HotTimeState, NONE, "")                                                                            \
    RECORD(Guild, GuildMembership, GUILD, "")                                                                          \
    RECORD(BossRaidDice, BossRaidDiceRoll, BOSS_RAID, "")                                                              \
    RECORD(GuildWar, GuildWarService, NONE, "")
