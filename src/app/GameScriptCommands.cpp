#include "app/GameScriptCommands.h"

#include "battle/BattleModeManager.h"
#include "core/ScreenTypes.h"
#include "engine/async/Scheduler.h"
#include "engine/script/ScriptArguments.h"
#include "engine/script/ScriptExtensions.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

namespace lantern {

namespace {

void OpenScreen(const std::string& name)
{
    const auto screen = ParseEnum<PopupId>(name);
    if (!screen)
        throw ScriptError(fmt::format("Unknown screen \"{}\".", name));
    UIManager::Instance().OpenScreen(*screen);
}

void StartBattle(const std::string& name)
{
    const auto type = ParseEnum<BattleType>(name);
    if (!type)
        throw ScriptError(fmt::format("Unknown battle \"{}\".", name));
    BattleModeManager::Get().PrepareBattleAsync(*type).Forget();
}

bool IsInLobby()
{
    return UIManager::Instance().GetGameScene() == GameScene::LOBBY;
}

} // namespace

void RegisterScriptCommands()
{
    auto& values = ScriptValues();
    for (const GoodsType goods : EnumMembers<GoodsType>())
        values[std::string(EnumName(goods))] = [goods] {
            return fmt::format("{}", Player().Profile().GetGoods(goods));
        };
    values["Level"] = [] { return fmt::format("{}", Player().Profile().GetLevel()); };
    values["Stage"] = [] { return fmt::format("{}", Player().Profile().GetStage()); };
    values["StageBest"] = [] { return fmt::format("{}", Player().Profile().GetStageBest()); };
    values["Tasks"] = [] { return fmt::format("{}", Scheduler::Get().WaitingCount()); };
    ScriptCommands()["fight"] = {"BATTLE", "starts a battle of this type, such as WORLDBOSS", StartBattle, IsInLobby};
    ScriptCommands()["open"] = {"SCREEN", "opens a screen, such as UIPopupPost", OpenScreen, IsInLobby};
}

} // namespace lantern
