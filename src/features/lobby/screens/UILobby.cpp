#include "features/lobby/screens/UILobby.h"

#include "core/GameNumber.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UILobby);

void UILobby::OnCreate()
{
    BattleDisplay::Instance();
}

void UILobby::Reset()
{
    for (const LobbyPart part : EnumMembers<LobbyPart>())
        Refresh(part);
}

void UILobby::Refresh(LobbyPart part)
{
    const PlayerProfile& profile = Player().Profile();
    if (part == LobbyPart::GOODS) {
        SetText("TopInfo/Coin/Text", GameUtil::FormatBigNumber(profile.GetGoods(GoodsType::GOLD)));
        SetText("TopInfo/Crystal/Text", GameUtil::FormatThousands(profile.GetGoods(GoodsType::CRYSTAL)));
    } else if (part == LobbyPart::NICKNAME) {
        SetText("TopInfo/Nickname/TextName", profile.GetNickName());
    }
}

void UILobby::RefreshDots() {}

} // namespace lantern
