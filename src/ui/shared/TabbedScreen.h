// A screen whose pages are files of their own. It knows each of them by a row of a table, so that a new page adds its
// file and fills in its row:
//
//     constexpr std::array Pages = {
//         PageRow{.make = MakePage<CharPartyPage>,
//                 .hasNotification = [] { return Player().Characters().CanTranscendAny(); }},
//         PageRow{.make = MakePage<PetPage>, .stage = GameConstants::PetUnlockStage},
//     };
#pragma once

#include "core/constants/UnlockStages.h"
#include "ui/shared/RowList.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

#include <cstdint>
#include <span>
#include <vector>

namespace lantern {

// Drives its part of the screen's layout.
class ScreenPage : public View
{
public:
    // ToStart: it has just been opened. Keep: something that it shows has changed.
    virtual void Refresh(ListScroll scroll) = 0;

protected:
    void RefreshScreen() const; // after a change: also what the screen shows around its page
};

struct PageRow
{
    ScreenPage& (*make)(SceneObject& page);
    std::int64_t stage = 0;              // that opens it
    bool (*hasNotification)() = nullptr; // a dot on its tab
};

template <class Page, auto... Arguments>
ScreenPage& MakePage(SceneObject& page)
{
    return page.AddComponent<Page>(Arguments...);
}

class TabbedScreen : public UIPopupBase
{
public:
    void OpenPage(int page);
    void Refresh() override;

    int GetPageIndex() const { return m_tabs.GetSelected(); }

protected:
    void CreatePages(const TabBar::Paths& paths, std::span<const PageRow> rows);
    // What the screen shows around its page, each time that is drawn.
    virtual void ShowFrame(int /*page*/) {}

private:
    void ShowPage(ListScroll scroll);

    TabBar m_tabs;
    TabBar::Paths m_paths;
    std::span<const PageRow> m_rows;
    std::vector<ScreenPage*> m_pages; // made when they are opened for the first time
};

} // namespace lantern
