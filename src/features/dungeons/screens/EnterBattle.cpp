#include "features/dungeons/screens/EnterBattle.h"

#include "battle/BattleModeManager.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

// Whether a match is lost when the game is closed during it. Its begin is saved for that.
bool CountsWhenAbandoned(BattleType type)
{
    return type == BattleType::ARENA || type == BattleType::ARENA_GLOBAL || type == BattleType::GUILD_WAR;
}

} // namespace

Task<> EnterBattleAsync(BattleType type)
{
    if (CountsWhenAbandoned(type)) { // otherwise a player could disconnect, and quit after a defeat
        if (!Player().Host().CheckWorldReachable())
            co_return;
        co_await Player().Host().ConfirmWorldReachableAsync();
    }
    {
        const NetworkWait wait(NetworkOpKind::OnClickDungeonEnter);
        co_await NextFrame();
    }
    UIManager::Instance().CloseScreens();
    co_await BattleModeManager::Get().PrepareBattleAsync(type);
}

} // namespace lantern
