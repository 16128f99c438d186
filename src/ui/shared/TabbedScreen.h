// Base of screens with tabs whose pages are classes of their own. A table lists them:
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

// A page, which is a child of the screen's layout.
class ScreenPage : public View
{
public:
    // ToStart when it is opened, Keep when its content has changed.
    virtual void Refresh(ListScroll scroll) = 0;

protected:
    void RefreshScreen() const; // the page and what the screen shows around it
};

struct PageRow
{
    ScreenPage& (*make)(SceneObject& page);
    std::int64_t stage = 0;              // that unlocks it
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
    ScreenPage* GetPage() const { return m_pages.at(static_cast<size_t>(GetPageIndex())); } // the selected one
    // Updates what the screen shows around the page.
    virtual void ShowFrame(int /*page*/) {}

private:
    void ShowPage(ListScroll scroll);

    TabBar m_tabs;
    TabBar::Paths m_paths;
    std::span<const PageRow> m_rows;
    std::vector<ScreenPage*> m_pages; // created when first opened
};

} // namespace lantern
