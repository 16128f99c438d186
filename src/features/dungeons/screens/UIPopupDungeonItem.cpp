#include "features/dungeons/screens/UIPopupDungeonItem.h"

#include "battle/BattleModeManager.h"
#include "core/DungeonTable.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/screens/DungeonTickets.h"
#include "features/dungeons/screens/UIPopupDungeonView.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "ui/shared/StageUnlock.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

void UIPopupDungeonItem::OnCreate()
{
    SetOnClick([this] { OnClickItem(); });
}

void UIPopupDungeonItem::Reset(BattleType kind)
{
    m_eKind = kind;
    const DungeonProgress& record = Player().Dungeons().GetDungeonRecord(kind);
    const DungeonInfo& info = record.GetInfo();
    Find<Image>("Bg").SetSprite(GetSprite(info.picture));
    SetText("TextName", GetText(info.name));
    const bool bLocked = !IsStageReached(info.unlockStage);
    SetShown("Lock", bLocked);
    SetShown("Ticket", !bLocked);
    SetText("Lock/Text", GameUtil::Format(GetText(TextId::ReachStageToUnlock), info.unlockStage));
    Find("Ticket").GetOrAddComponent<DungeonTickets>().Reset(record);
}

void UIPopupDungeonItem::OnClickItem() const
{
    if (BattleModeManager::Get().IsInDungeon())
        return ShowMessage(TextId::BattleInProgress);
    if (RequireStage(FindDungeonInfo(m_eKind)->unlockStage))
        Open<UIPopupDungeonView>(m_eKind);
}

} // namespace lantern
