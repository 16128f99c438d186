// Enumerations of the user interface: screens, message boxes, lobby menus, atlases and sounds.
#pragma once

#include "core/Enumeration.h"

namespace lantern {

// Ids of the screens, for code that can't include their classes.
LANTERN_ENUM(PopupId, None, UIPopupGameEnd, UIPopupConfirm, UIPopupServer, UIPopupBuyDungeon, UIPopupBuyCount,
             UIPopupBuyComplete, UIPopupOfflineReward, UIPopupFigureViewDesc, UIPopupFigureView,
             UIPopupGrowBossRaidRateInfo, UIPopupGrowWorldBossReset, UIPopupGrowEmblemReset, UIPopupGrowTotemReset,
             UIPopupGrowAdvancementAbilityInfo, UIPopupGrowAdvancementAbility, UIPopupWeaponStoneReset,
             UIPopupSkillStoneReset, UIPopupAdBuff, UIPopupStartBuff, UIPopupHotTime, UIPopupStageDrop, UIPopupChat,
             UIPopupChatBlock, UIPopupChatBlockList, UIPopupMyInfoProfile, UIPopupMyInfo, UIPopupUserInfo,
             UIPopupBossRaidResult, UIPopupEventDungeonResult, UIPopupDailyDungeonResult, UIPopupGuildDesc,
             UIPopupGuildDungeonWarBonus, UIPopupGuildDungeonWarBattleLog, UIPopupGuildDungeonWarDesc,
             UIPopupGuildDungeonWarResult, UIPopupGuildDungeonWarMemberInfo, UIPopupGuildDungeonWar,
             UIPopupGuildDungeonBossResult, UIPopupGuildDungeonBoss, UIPopupGuildRankingReward,
             UIPopupGuildRankingRewardInfo, UIPopupGuildCreateMark, UIPopupGuildCreate, UIPopupGuildJoinInfo,
             UIPopupGuildJoin, UIPopupGuildApprovalWaiting, UIPopupGuildMemberKickOut, UIPopupGuildMasterDelegate,
             UIPopupGuild, UIPopupPetEquipProcess, UIPopupCostumeItemView, UIPopupWeaponItemViewTranscendResult,
             UIPopupWeaponItemViewTranscend, UIPopupWeaponItemView, UIPopupSkillItemViewTranscendResult,
             UIPopupSkillItemViewTranscend, UIPopupSkillItemView, UIPopupPetLevelReset, UIPopupPetIfritDesc,
             UIPopupPetIfrit, UIPopupPetItemViewTranscendResult, UIPopupPetItemViewTranscend, UIPopupPetItemView,
             UIPopupPetTranscendResultAll, UIPopupPetTranscendResult, UIPopupPetView, UIPopupPet, UIPopupWeapon,
             UIPopupCharLevelReset, UIPopupCharPotentialInfo, UIPopupCharPotential, UIPopupCharWeaponDesc,
             UIPopupCharWeapon, UIPopupCharIfritDesc, UIPopupCharIfrit, UIPopupCharFameDesc, UIPopupCharFame,
             UIPopupCharCostumeTranscendResult, UIPopupCharTranscendResultAll, UIPopupCharTranscendResult,
             UIPopupCharEquipProcess, UIPopupCharCameraProcess, UIPopupCharViewCostumeDesc, UIPopupCharViewCostume,
             UIPopupCharViewIllu, UIPopupCharViewDesc, UIPopupCharView, UIPopupChar, UIPopupGrow, UIPopupSkill,
             UIPopupArenaReady, UIPopupArenaResult, UIPopupTreasureResult, UIPopupRelicDungeonResult,
             UIPopupDungeonResult, UIPopupAdventureResult, UIPopupTowerCharResult, UIPopupTowerResult,
             UIPopupAvoidDungeon, UIPopupBoast, UIPopupCharArenaGlobalDeckChange, UIPopupCharArenaGlobal,
             UIPopupDungeonViewDesc, UIPopupDungeonView, UIPopupAdventureView, UIPopupTowerCharView, UIPopupTowerView,
             UIPopupDungeon, UIPopupShopSpecial, UIPopupDailyDungeon, UIPopupSummonRewardConfirm, UIPopupSummonRateInfo,
             UIPopupSummonRewardInfo, UIPopupSummonCeiling, UIPopupSummonResultIlluChar, UIPopupSummonResultIlluPet,
             UIPopupSummonResult, UIPopupShop, UIPopupSummon, UIPopupReview, UIPopupPass, UIPopupQuest,
             UIPopupCloverSummonRateInfo, UIPopupCloverSummonResult, UIPopupClover, UIPopupEventDungeon, UIPopupDice,
             UIPopupRepeatEvent, UIPopupRouletteRateInfo, UIPopupRoulette, UIPopupEvent, UIPopupSevenDay, UIPopupNotice,
             UIPopupNickName, UIPopupAttend, UIPopupPost, UIPopupLanguage, UIPopupRecommendGame, UIPopupRankingReward,
             UIPopupRankingRewardInfo, UIPopupRanking, UIPopupInviteFriend, UIPopupOption, UIPopupAccountDelete,
             UIPopupGuide, UIPopupStory, UIPopupPrologue, UIPopupSleep, UIPopupTerms, UIPopupGooglePlayServices,
             UIPopupServerMaintenance, UIPopupDPS, Max);

// Buttons of a message box.
LANTERN_ENUM(ConfirmKind, NONE = -1, OK, YESNO, VERSION_UPDATE, MAX);

// The five main buttons of the lobby.
LANTERN_ENUM(LobbyMenuKind, NONE = -1, CHAR, GROW, DUNGEON, SUMMON, SHOP, MAX);

// The lobby's side menu.
LANTERN_ENUM(LobbySubMenuKind, NONE = -1, DPS, GAME_END, OPTION, POST, ATTEND, RANKING, PASS, QUEST, SLEEP, NOTICE,
             MAX);

// NONE has no explicit number and is therefore 0, which makes Lobby 1, Emoticon 2 and MAX 3. In
// the menu enumerations above, NONE is -1 and the first real member 0. Code that loops over the
// atlases has to start at Lobby, not at 0, and a value-initialized AtlasKind means no atlas.
LANTERN_ENUM(AtlasKind, NONE, Lobby, Emoticon, MAX);

// Music up to BGM_PROLOGUE, then effects. The sound file has the member's name.
LANTERN_ENUM(SoundId, NONE, BGM_TITLE, BGM_LOBBY, BGM_BATTLE, BGM_ARENA, BGM_STONE_DUNGEON, BGM_WORLDBOSS, BGM_TOWER,
             BGM_PROLOGUE, UI_BUTTON_OK, UI_POPUP_ENABLE, UI_SHOP_RESET, UI_RESULT_WIN, UI_RESULT_LOSE,
             UI_RESULT_RELIC_DUNGEON, UI_BOX_OPEN, UI_BOX_OPENED, UI_BEEP, UI_SKILL, UI_SUMMON_01, UI_SUMMON_02,
             UI_SUMMON_03, UI_SUMMON_NEW, UI_REWARD, UI_TRANSCEND, UI_LEVEL_UP, UI_LEVEL_UP_FAIL, UI_EQUIP,
             UI_GUIDE_COMPLETE, UI_DICE_PLAY, UI_ROULETTE1, UI_ROULETTE2, UI_GROW_LEVEL, UI_CLOVER_GET, MAX);

} // namespace lantern
