/*
 * Shows the available guild marks as a grid and hands the chosen one to the caller's callback.
 * Tapping a cell only moves the check mark and remembers the index; the change button closes the
 * screen and reports it.
 */
#include "features/guild/screens/UIPopupGuildCreateMark.h"

#include "core/constants/Social.h"
#include "features/guild/screens/GuildDisplay.h"
#include "ui/ScreenClasses.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupGuildCreateMark);

namespace {

std::string GetCellPath(int markIndex)
{
    // Cells are numbered from 1 in the layout, so mark 0 is "UIGoodsItem (1)".
    return fmt::format("Scroll View/Viewport/Content/UIGoodsItem ({})", markIndex + 1);
}

} // namespace

void UIPopupGuildCreateMark::OnCreate()
{
    for (int mark = 0; mark < GameConstants::GuildMarkCount; ++mark) {
        Find<Image>(GetCellPath(mark) + "/Icon").SetSprite(GetGuildMark(mark));
        Bind(GetCellPath(mark), &UIPopupGuildCreateMark::MarkSelect, mark);
    }
    Bind("BtnMarkChange", &UIPopupGuildCreateMark::OnClickChange);
}

void UIPopupGuildCreateMark::Reset(int markIndex, std::function<void(int)> onPick)
{
    m_onPick = std::move(onPick);
    // Preselects the caller's current mark, so confirming without a tap returns the same index.
    MarkSelect(markIndex);
}

void UIPopupGuildCreateMark::MarkSelect(int markIndex)
{
    m_markIndex = markIndex;
    // Every cell is updated, which clears the previous check without having to remember it.
    for (int mark = 0; mark < GameConstants::GuildMarkCount; ++mark)
        SetShown(GetCellPath(mark) + "/Check", mark == markIndex);
}

void UIPopupGuildCreateMark::OnClickChange()
{
    OnClickEsc();
    m_onPick(m_markIndex);
}

} // namespace lantern
