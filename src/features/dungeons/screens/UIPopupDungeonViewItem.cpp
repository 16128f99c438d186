/*
 * Draws one cell of the stage row and handles taps on it. Reset binds the cell to a progress
 * record and has to run before a tap, since the tap handler reads the stored pointer. The record
 * must outlive the cell.
 */
#include "features/dungeons/screens/UIPopupDungeonViewItem.h"

#include "core/DungeonTable.h"
#include "core/TextId.h"
#include "features/dungeons/DungeonDataSet.h"
#include "ui/shared/TextPalette.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

constexpr int OpenSize = 80;
constexpr int LockedSize = 50;
constexpr float LockedHeight = 40; // above the padlock

} // namespace

void UIPopupDungeonViewItem::OnCreate()
{
    SetOnClick([this] { OnClickItem(); });
}

void UIPopupDungeonViewItem::Reset(DungeonProgress& record, int index)
{
    m_record = &record;
    m_index = index;
    const bool bLocked = record.IsStageLocked(index);
    const bool bSelected = record.GetFloorIndex() == index;
    // Being selected wins over being locked for the sprite and the colour, while size and height
    // depend on the lock alone.
    Find<Image>("Bg").SetSprite(GetSprite(bSelected ? "tab_on" : bLocked ? "tab_lock" : "tab_off"));
    SetShown("Lock", bLocked);
    auto& number = Find<Text>("Text");
    number.SetText(std::to_string(index + 1));
    number.SetColour(bSelected ? TextPalette::Dark : bLocked ? TextPalette::Locked : TextPalette::Quiet);
    number.SetSize(bLocked ? LockedSize : OpenSize);
    number.GetObject().SetY(bLocked ? LockedHeight : 0);
}

void UIPopupDungeonViewItem::OnClickItem() const
{
    if (m_record->IsStageLocked(m_index))
        return ShowMessage(m_record->GetInfo().bRewardsOnlyWins ? TextId::ClearPreviousStageFirst
                                                                : TextId::PreviousStageKillsShort);
    // The selection lives in the shared record, so the whole popup is refreshed: the cell selected
    // before has to lose its highlight too.
    m_record->SetFloorIndex(m_index);
    UIManager::Instance().RefreshScreen(PopupId::UIPopupDungeonView);
}

} // namespace lantern
