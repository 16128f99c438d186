#include "features/lobby/screens/GuideTargets.h"

#include "core/DungeonTable.h"
#include "core/FeatureTypes.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/UserStateFlags.h"
#include "tables/QuestRows.h"

#include <algorithm>
#include <fmt/format.h>
#include <iterator>

namespace lantern {

namespace {

using enum LobbyMenuKind;

template <class Kind>
struct TargetRow
{
    Kind kind;
    GuideTarget target;
};

// clang-format off
const TargetRow<GuideProgressType> GuideTargets[] = {
    {GuideProgressType::CHAR_TRANSCEND,      {.menu = CHAR, .finger = "MainTab1/BottomInfo/btnCompose"}},
    {GuideProgressType::CHAR_LEVELUP,        {.menu = CHAR, .screen = PopupId::UIPopupCharView, .finger = "ButtonInfo/btnLevelUp"}},
    {GuideProgressType::CHAR_LEVEL_RESET,    {.menu = CHAR, .screen = PopupId::UIPopupCharView, .finger = "ButtonInfo/btnResetLevel"}},
    {GuideProgressType::CHAR_AUTO_EQUIP,     {.menu = CHAR, .finger = "MainTab1/Equip/btnAutoEquip"}},
    {GuideProgressType::POTENTIAL_RESET,     {.menu = CHAR}},
    {GuideProgressType::NICKNAME,            {.screen = PopupId::UIPopupNickName}},
    {GuideProgressType::CHAR_SUMMON,         {.menu = SUMMON}},
    {GuideProgressType::CHAR_SUMMON_PICKUP,  {.menu = SUMMON, .finger = "TabSummon/btnRight"}},
    {GuideProgressType::PET_SUMMON,          {.menu = SUMMON, .press = "TabMain/Scroll View/Viewport/Content/Tab2"}},
    {GuideProgressType::ATTACK_LEVEL,        {.menu = GROW}},
    {GuideProgressType::DEFENSE_LEVEL,       {.menu = GROW}},
    {GuideProgressType::HP_LEVEL,            {.menu = GROW}},
    {GuideProgressType::HP_RECOVER_LEVEL,    {.menu = GROW}},
    {GuideProgressType::GROW_ATTACK_LEVEL,   {.menu = GROW, .press = "Tab/Scroll View/Viewport/Content/Tab2"}},
    {GuideProgressType::WORLDBOSS_GOLD,      {.menu = GROW, .press = "Tab/Scroll View/Viewport/Content/Tab3"}},
    {GuideProgressType::WORLDBOSS_EXP,       {.menu = GROW, .press = "Tab/Scroll View/Viewport/Content/Tab3"}},
    {GuideProgressType::TRAINING_LEVELUP,    {.menu = GROW, .press = "Tab/Scroll View/Viewport/Content/Tab4"}},
    {GuideProgressType::GOLD_DUNGEON,        {.menu = DUNGEON}},
    {GuideProgressType::EXP_DUNGEON,         {.menu = DUNGEON}},
    {GuideProgressType::WORLDBOSS_DUNGEON,   {.menu = DUNGEON}},
    {GuideProgressType::ARENA_DUNGEON,       {.menu = DUNGEON}},
    {GuideProgressType::ADVENTURE,           {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab2"}},
    {GuideProgressType::TOWER,               {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab3"}},
    {GuideProgressType::TRAINING,            {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab6"}},
    {GuideProgressType::ADVANCEMENT,         {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab7"}},
    {GuideProgressType::MOVE,                {.finger = "Floating Joystick"}},
    {GuideProgressType::BOSS_TRY,            {.finger = "MiddleInfo/Lobby/StageBoss"}},
    {GuideProgressType::STAGE,               {.finger = "MiddleInfo/Common/StageAuto"}},
    {GuideProgressType::AUTO_BOSS,           {.finger = "MiddleInfo/Common/StageAuto"}},
    {GuideProgressType::MONSTER_KILL,        {.finger = "MiddleInfo/Common/StageAuto"}},
    {GuideProgressType::AD_BUFF,             {.finger = "MiddleInfo/Buff/Root/AdBuff/GuidePoint"}},
    {GuideProgressType::QUEST_RECEIVE,       {.finger = "Menu/Menu"}},
    {GuideProgressType::CLOVER_SUMMON,       {.finger = "Menu/Gift/Clover"}},
};

const TargetRow<StoryProgressType> StoryTargets[] = {
    {StoryProgressType::DAILY_DUNGEON,        {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab5", .pressNext = "Tab5/TabSub/Tab1"}},
    {StoryProgressType::TOUCH_DUNGEON,        {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab5", .pressNext = "Tab5/TabSub/Tab2"}},
    {StoryProgressType::AVOID_DUNGEON,        {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab5", .pressNext = "Tab5/TabSub/Tab3"}},
    {StoryProgressType::TRAINING,             {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab6"}},
    {StoryProgressType::ADVANCEMENT,          {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab7"}},
    {StoryProgressType::TOWER_CHAR_DUNGEON,   {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab8"}},
    {StoryProgressType::BOSS_RAID_DUNGEON,    {.menu = DUNGEON, .press = "Tab/Scroll View/Viewport/Content/Tab9"}},
    {StoryProgressType::EQUIP_CHAR,           {.menu = CHAR, .finger = "MainTab1/Equip/btnAutoEquip"}},
    {StoryProgressType::EQUIP_PET,            {.menu = CHAR, .press = "TabMain/Tab2"}},
    {StoryProgressType::POTENTIAL_RESET,      {.menu = CHAR}},
    {StoryProgressType::BREAKTHROUGH_CHAR,    {.menu = CHAR}},
    {StoryProgressType::IFRIT_LEVELUP,        {.menu = CHAR}},
    {StoryProgressType::FAME_LEVELUP,         {.menu = CHAR}},
    {StoryProgressType::TRAINING_LEVELUP,     {.menu = GROW, .press = "Tab/Scroll View/Viewport/Content/Tab4"}},
    {StoryProgressType::RELIC_LEVELUP,        {.menu = GROW, .press = "Tab/Scroll View/Viewport/Content/Tab5"}},
    {StoryProgressType::TOTEM_LEVELUP,        {.menu = GROW, .press = "Tab/Scroll View/Viewport/Content/Tab6"}},
    {StoryProgressType::FIGURE_LEVELUP,       {.menu = GROW, .press = "Tab/Scroll View/Viewport/Content/Tab7"}},
    {StoryProgressType::FIGURE_COMPOSE,       {.menu = GROW, .press = "Tab/Scroll View/Viewport/Content/Tab7", .finger = "Tab7/BottomInfo/btnCompose"}},
    {StoryProgressType::BOSS_RAID_LEVELUP,    {.menu = GROW, .press = "Tab/Scroll View/Viewport/Content/Tab10"}},
    {StoryProgressType::GUILD,                {.finger = "MiddleInfo/Right/Root/Guild/Image"}},
};

const TargetRow<MissionProgressType> MissionTargets[] = {
    {MissionProgressType::TEAM_ENCHANT_LEVELUP, {.menu = GROW}},
    {MissionProgressType::CHAR_SUMMON,          {.menu = SUMMON, .press = "TabMain/Scroll View/Viewport/Content/Tab1"}},
    {MissionProgressType::PET_SUMMON,           {.menu = SUMMON, .press = "TabMain/Scroll View/Viewport/Content/Tab2"}},
};
// clang-format on

template <class Kind, std::size_t Count>
GuideTarget Find(const TargetRow<Kind> (&rows)[Count], Kind kind)
{
    const auto* found = std::ranges::find(rows, kind, &TargetRow<Kind>::kind);
    return found != std::end(rows) ? found->target : GuideTarget();
}

// A task to win a dungeon leads to its row in the list of dungeons.
GuideTarget FindStoryTarget(StoryProgressType kind)
{
    const std::vector<BattleType>& dungeons = GetListedDungeons();
    for (std::size_t index = 0; index < dungeons.size(); ++index)
        if (FindDungeonInfo(dungeons[index])->story == kind)
            return {.menu = DUNGEON,
                    .finger = fmt::format("Tab1/Scroll View/Viewport/Content/UIPopupDungeonItem ({})", index + 1)};
    return Find(StoryTargets, kind);
}

} // namespace

GuideTarget FindGuideTarget(const PlayerData& player)
{
    switch (player.Guide().GetState()) {
    case GuideState::GUIDE: {
        const GuideProgressType kind = player.Guide().GetCurrent().GetRow().GetProgressType();
        if (kind == GuideProgressType::MONSTER_KILL && !player.StateFlags().IsAutoBoss())
            return {}; // monsters spawn by themselves while auto boss is off
        return Find(GuideTargets, kind);
    }
    case GuideState::STORY:
        return FindStoryTarget(player.Story().GetCurrent()->GetRow().GetProgressType());
    case GuideState::MISSION:
        return Find(MissionTargets, player.GuideMission().GetCurrent().GetKind());
    default:
        return {};
    }
}

} // namespace lantern
