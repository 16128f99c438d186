// Enumerations of the application: sign-in, language, servers, kill switches, saves and network errors.
#pragma once

#include "core/Enumeration.h"

namespace lantern {

LANTERN_ENUM(GameScene, NONE, TITLE, LOBBY);

// GOOGLE is the account of a games platform; SIMPLE_APPLE signs in with an Apple ID in the browser.
LANTERN_ENUM(LoginType, NONE, GOOGLE, APPLE, GUEST, SIMPLE_APPLE, MAX);

LANTERN_ENUM(LanguageType, NONE, ENG, KOR, JAP, CHI, CHI_SIM, German, French, Italian, Spanish, Portuguese, Russian,
             Indonesian, Vietnamese, Thai, MAX);

// A server's name is part of a player's document id and of the names of shared collections.
LANTERN_ENUM(ServerType, NONE, KOR1, KOR2, TAI1 = 201, TAI2, JAP1 = 301, JAP2, EUR1 = 401, USA1 = 501, USA2, ASI1 = 601,
             GLO1 = 701, GLO2, MAX);

LANTERN_ENUM(ServerCountry, NONE, KOR, TAI, JAP, EUR, USA, ASI, GLO, MAX);

// Kill switches of the operators: each closes its feature while it is set.
LANTERN_ENUM(ServerConfigKind, NONE = -1, Game, Chat, ResetLevelUp, SevenDay, Guild, Event = 6, ServerMaintenance,
             GuildRankingReward, MAX = 10);

// Debounced saves: each kind has a timer of its own. QUEST is the periodic save.
LANTERN_ENUM(SaveKind, NONE = -1, GROW, CHAR, QUEST, RELIC, PET, DUNGEON, FIGURE, MAX);

// Source of a reward.
LANTERN_ENUM(RewardAddType, NONE = -1, USER_SHOP, USER_QUEST, USER_PASS, USER_POST, USER_GUIDE, USER_STORY, USER_NOTICE,
             USER_RECOMMEND_GAME, USER_ONCE, USER_MISSION, USER_CLOVER, USER_RANKING, USER_STAGE_REWARD, USER_EVENT,
             USER_ONCE_SHOP, USER_GUILD, USER_CHAR, USER_COSTUME, MAX);

// Kinds of network requests, for the overlay and for errors.
LANTERN_ENUM(NetworkOpKind, NONE, ReStart, SetDeviceID, GetUserShapshot, SetUser, SetReceipt, SetNickName, CheckVersion,
             SaveBuyRewardDB, Login = 10, ChangeGuestToGoogle, SaveArenaDB, OnClickDungeonEnter, GetRanking, SendChat,
             GetUserChatInfo, SetGuildCreate, GetGuildShapshot, SetGuildBatchAll, SetGuildData, SetGuildMemberInfo,
             GetGuildJoinList, SetGuildMemberQuit, SetGuildMemberApproval, GetGuildSearch, SetGuildWarInfo,
             GetGuildWarDBData, GetArenaUserInfo, DeleteGuildOld, SetUserDelete);

// Network errors. The box that ends a session shows the name.
LANTERN_ENUM(NetworkErrorKind, NONE = -1, SessionExpires, AuthLoginFail = 100, GoogleLoginFail, AppleLoginFail,
             GuestLoginFail, SimpleAppleLoginFail, LoginWithAndroidDeviceIDFail, LoginWithIOSDeviceIDFail,
             ChangeGuestToGoogle, SignInWithAppleFail, ChangeGuestToApple, No_Internet_Connection, ServerTimeFail,
             DBUserShapshot = 300, DBSetUser, DBSetUserDataAll, DBSetNickName, DBSetDeviceID, DBSetReceipt,
             DBCheckVersion, DBRanking, DBSetRankData, DBSetArenaDBData, DBSendChat, DBUserChatInfo, DBUserDelete,
             DBSetGuildCreate, DBGuildShapshot, DBSetGuildData, DBSetGuildMemberQuit, DBSetGuildMemberApproval,
             DBGetGuildSearch, DBSetGuildMemberRatingDelete, DBGetGuildWarDBData);

} // namespace lantern
