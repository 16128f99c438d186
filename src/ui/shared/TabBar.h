// A row of tabs and the pages that they show. A tab may have a dot for news and a lock. Its picture in the layout says
// what kind it is: a paper tag that lights up when it is chosen, or one of a small row in which only the chosen one has
// paper. In a strip the chosen one is brought into view.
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
    // Where the parts of a tab stand, with its number in place of {}. What a screen doesn't have stays empty.
    struct Paths
    {
        std::string page;
        std::string button;
        std::string background = "/Bg"; // below the button
        std::string label = "/Text";
        int first = 1; // number of the first tab
    };

    void Create(const View& screen, int count, const Paths& paths, std::function<void(int)> selected);

    // Shows a page and calls the screen, also when the tab was chosen already. Tabs count from 0.
    void Select(int tab);
    int GetSelected() const { return m_selected; }
    int GetCount() const { return static_cast<int>(m_tabs.size()); }

    void SetLabel(int tab, std::string text);
    void SetNoti(int tab, bool shown);
    void SetLocked(int tab, bool locked);
    // Asked before a tapped tab is shown; a screen may answer with a message and no.
    void SetSelectCondition(std::function<bool(int)> gate) { m_gate = std::move(gate); }

private:
    struct Tab
    {
        SceneObject* page;
        Image* background;
        Text* label;
        SceneObject* noti;
        SceneObject* lock;
        bool isTag = false;
        bool isLocked = false;
    };

    void ShowState(int tab) const;
    void Reveal(int tab) const;

    std::vector<Tab> m_tabs;
    ScrollView* m_strip = nullptr; // in which they stand when there are more than fit
    std::function<void(int)> m_selectedHandler;
    std::function<bool(int)> m_gate;
    int m_selected = 0;
};

} // namespace lantern
