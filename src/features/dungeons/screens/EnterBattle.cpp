#include "features/dungeons/screens/EnterBattle.h"

#include "battle/BattleModeManager.h"
#include "ui/UIManager.h"

namespace lantern {

Task<> EnterBattleAsync(BattleType type)
{
    {
        const NetworkWait wait(NetworkOpKind::OnClickDungeonEnter);
        co_await NextFrame();
    }
    UIManager::Instance().CloseScreens();
    co_await BattleModeManager::Get().PrepareBattleAsync(type);
}

} // namespace lantern
