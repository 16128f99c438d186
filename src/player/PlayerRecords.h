// The list of all records of a player. A new one is a line here, and its header's name in PlayerData.cpp: from the list
// come its owner, its accessor in PlayerData, its start for each new player, and its place in the player's document.
//
//     RECORD(accessor, class, part of the document, key there, further arguments of its constructor...)
//
// An empty key: the record writes several maps of its own, or into one that it shares. Part NONE: it isn't saved with
// the player, or PlayerData::VisitBase does it.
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
