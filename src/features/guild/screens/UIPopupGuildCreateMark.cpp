#include "features/guild/screens/UIPopupGuildCreateMark.h"

#include "core/constants/Social.h"
#include "features/guild/screens/GuildLooks.h"
#include "ui/ScreenClasses.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupGuildCreateMark);

namespace {

std::string GetCell(int markIndex)
{
    return fmt::format("Scroll View/Viewport/Content/UIGoodsItem ({})", markIndex + 1);
}

} // namespace

void UIPopupGuildCreateMark::OnCreate()
{
    for (int mark = 0; mark < GameConstants::GuildMarkCount; ++mark) {
        Find<Image>(GetCell(mark) + "/Icon").SetSprite(GetGuildMark(mark));
        Bind(GetCell(mark), &UIPopupGuildCreateMark::MarkSelect, mark);
    }
    Bind("BtnMarkChange", &UIPopupGuildCreateMark::OnClickChange);
}

void UIPopupGuildCreateMark::Reset(int markIndex, std::function<void(int)> choose)
{
    m_choose = std::move(choose);
    MarkSelect(markIndex);
}

void UIPopupGuildCreateMark::MarkSelect(int markIndex)
{
    m_markIndex = markIndex;
    for (int mark = 0; mark < GameConstants::GuildMarkCount; ++mark)
        SetShown(GetCell(mark) + "/Check", mark == markIndex);
}

void UIPopupGuildCreateMark::OnClickChange()
{
    OnClickEsc();
    m_choose(m_markIndex);
}

} // namespace lantern
