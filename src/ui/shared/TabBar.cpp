#include "ui/shared/TabBar.h"

#include "engine/ui/ListLayout.h"
#include "engine/ui/ScrollView.h"
#include "ui/shared/TextPalette.h"
#include "ui/SpriteAtlasCache.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr float ScrollSeconds = 0.1f;

constexpr Colour Faint{0.616f, 0.592f, 0.8f, 1};

template <class T>
T* FindOptional(const SceneObject& object, const std::string& path)
{
    SceneObject* child = object.Find(path);
    return child ? child->GetComponent<T>() : nullptr;
}

void SetShown(SceneObject* object, bool shown)
{
    if (object)
        object->SetActive(shown);
}

// The margin before the first tab, and the distance between tabs.
const ListLayout::Arrangement& GetArrangement(const ScrollView& strip)
{
    return strip.GetContent().GetComponent<ListLayout>()->GetArrangement();
}

} // namespace

void TabBar::Create(const View& screen, int count, const Paths& paths, std::function<void(int)> selected)
{
    m_selectedHandler = std::move(selected);
    const SceneObject& root = screen.GetObject();
    for (int i = 0; i < count; ++i) {
        const auto number = [&](const std::string& path) { return fmt::format(fmt::runtime(path), paths.first + i); };
        const std::string button = number(paths.button);
        auto* background = FindOptional<Image>(root, button + paths.background);
        m_tabs.push_back({
            .page = paths.page.empty() ? nullptr : &screen.Find(number(paths.page)),
            .background = background,
            .label = FindOptional<Text>(root, button + paths.label),
            .noti = root.Find(button + "/Noti"),
            .lock = root.Find(button + "/Lock"),
            .hasStateSprites =
                background && background->GetSprite() && background->GetSprite()->name.starts_with("tab_"),
        });
        screen.Find(button).GetOrAddComponent<Button>().SetOnClick([this, i] {
            if (i != m_selected && (!m_condition || m_condition(i)))
                Select(i);
        });
    }
    auto* strip = screen.Find(fmt::format(fmt::runtime(paths.button), paths.first)).GetComponentInParent<ScrollView>();
    if (!strip || !strip->GetContent().GetComponent<ListLayout>() || count == 0)
        return;
    m_strip = strip;
    m_strip->SetContentLength(GetArrangement(*strip).pitch.x * static_cast<float>(count) +
                              GetArrangement(*strip).margin);
}

// Half of the neighbours stays visible, to show that there are more.
void TabBar::ScrollIntoView(int tab) const
{
    const ListLayout::Arrangement& arrangement = GetArrangement(*m_strip);
    const float peek = arrangement.pitch.x / 2;
    const float maxScroll = arrangement.pitch.x * static_cast<float>(tab) - peek;
    const float minScroll =
        maxScroll + arrangement.pitch.x + 2 * (peek + arrangement.margin) - m_strip->GetViewLength();
    const float scroll = std::clamp(m_strip->GetScroll(), std::min(minScroll, maxScroll), maxScroll);
    m_strip->ScrollTo(std::clamp(scroll, 0.0f, m_strip->GetMaxScroll()), ScrollSeconds);
}

void TabBar::Select(int tab)
{
    m_selected = tab;
    if (m_strip && tab >= 0)
        ScrollIntoView(tab);
    for (int i = 0; i < GetCount(); ++i) {
        SetShown(m_tabs[static_cast<size_t>(i)].page, i == tab);
        ShowState(i);
    }
    if (m_selectedHandler)
        m_selectedHandler(tab);
}

void TabBar::ShowState(int tab) const
{
    const Tab& shown = m_tabs[static_cast<size_t>(tab)];
    const bool isSelected = tab == m_selected;
    if (shown.background && shown.hasStateSprites)
        shown.background->SetSprite(GetSprite(isSelected ? "tab_on" : shown.isLocked ? "tab_lock" : "tab_off"));
    else if (shown.background)
        shown.background->GetObject().SetActive(isSelected);
    if (!shown.label)
        return;
    if (shown.hasStateSprites)
        shown.label->SetColour(isSelected       ? TextPalette::Dark
                               : shown.isLocked ? TextPalette::Locked
                                                : TextPalette::Quiet);
    else
        shown.label->SetColour(isSelected ? TextPalette::Cream : Faint);
}

void TabBar::SetLabel(int tab, std::string text)
{
    if (Text* label = m_tabs[static_cast<size_t>(tab)].label)
        label->SetText(std::move(text));
}

void TabBar::SetNoti(int tab, bool shown)
{
    SetShown(m_tabs[static_cast<size_t>(tab)].noti, shown);
}

void TabBar::SetLocked(int tab, bool locked)
{
    Tab& changed = m_tabs[static_cast<size_t>(tab)];
    changed.isLocked = locked;
    SetShown(changed.lock, locked);
    ShowState(tab);
}

} // namespace lantern
