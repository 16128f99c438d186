#include "ui/shared/TabbedScreen.h"

#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "ui/shared/StageUnlock.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

namespace lantern {

void ScreenPage::RefreshScreen() const
{
    GetObject().GetComponentInParent<UIPopupBase>()->Refresh();
}

void TabbedScreen::CreatePages(const TabBar::Paths& paths, std::span<const PageRow> rows)
{
    m_paths = paths;
    m_rows = rows;
    m_pages.resize(rows.size());
    m_tabs.Create(*this, static_cast<int>(rows.size()), paths, [this](int) { ShowPage(ListScroll::ToStart); });
    m_tabs.SetSelectCondition([this](int page) { return RequireStage(m_rows[static_cast<size_t>(page)].stage); });
}

void TabbedScreen::OpenPage(int page)
{
    m_tabs.Select(page);
}

void TabbedScreen::Refresh()
{
    ShowPage(ListScroll::Keep);
}

void TabbedScreen::ShowPage(ListScroll scroll)
{
    for (int i = 0; i < m_tabs.GetCount(); ++i) {
        const PageRow& row = m_rows[static_cast<size_t>(i)];
        const bool bLocked = !IsStageReached(row.stage);
        m_tabs.SetLocked(i, bLocked);
        m_tabs.SetNoti(i, !bLocked && row.hasNotification && row.hasNotification());
    }
    const int index = m_tabs.GetSelected();
    ScreenPage*& page = m_pages[static_cast<size_t>(index)];
    if (!page)
        page = &m_rows[static_cast<size_t>(index)].make(Find(fmt::format(fmt::runtime(m_paths.page), index + 1)));
    page->Refresh(scroll);
    ShowFrame(index);
    Player().Host().RefreshDots();
}

} // namespace lantern
