// A tab bar and its pages. Tabs may have a notification dot and a lock. In a scrollable bar, the selected tab is
// scrolled into view. Tapping it again does nothing.
//
//     m_tabs.Create(*this, 3, {.page = "Tab{}", .button = "Tab/Tab{}"}, [this](int tab) { ShowTab(tab); });
//     m_tabs.Select(0);
#pragma once

#include "ui/View.h"

#include <functional>
#include <string>
#include <vector>

namespace lantern {

class ScrollView;

class TabBar
{
public:
    // Paths in the layout, with {} for the tab's number. Empty for what a screen doesn't have.
    struct Paths
    {
        std::string page;
        std::string button;
        std::string background = "/Bg"; // below the button
        std::string label = "/Text";
        int first = 1; // number of the first tab
    };

    void Create(const View& screen, int count, const Paths& paths, std::function<void(int)> selected);

    // Shows a page and calls the screen's handler, also if the tab is selected already. Tabs count from 0; -1 selects
    // none.
    void Select(int tab);
    int GetSelected() const { return m_selected; }
    int GetCount() const { return static_cast<int>(m_tabs.size()); }

    void SetLabel(int tab, std::string text);
    void SetNoti(int tab, bool shown);
    void SetLocked(int tab, bool locked);
    // Called when another tab is tapped. If it returns false, that tab isn't selected.
    void SetSelectCondition(std::function<bool(int)> condition) { m_condition = std::move(condition); }

private:
    struct Tab
    {
        SceneObject* page;
        Image* background;
        Text* label;
        SceneObject* noti;
        SceneObject* lock;
        bool hasStateSprites = false; // tab_on, tab_off, tab_lock; else the background only shows while it is selected
        bool isLocked = false;
    };

    void ShowState(int tab) const;
    void ScrollIntoView(int tab) const;

    std::vector<Tab> m_tabs;
    ScrollView* m_strip = nullptr; // null for a bar that doesn't scroll
    std::function<void(int)> m_selectedHandler;
    std::function<bool(int)> m_condition;
    int m_selected = 0;
};

} // namespace lantern
