#include "ui/shared/TabBar.h"

#include "engine/ui/ListLayout.h"
#include "engine/ui/ScrollView.h"
#include "ui/shared/TextPalette.h"
#include "ui/SpriteAtlasCache.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr float RevealSeconds = 0.1f;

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

// Where the tabs of a strip begin, and how far it is from one to the next.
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
        const auto place = [&](const std::string& path) { return fmt::format(fmt::runtime(path), paths.first + i); };
        const std::string button = place(paths.button);
        auto* background = FindOptional<Image>(root, button + paths.background);
        m_tabs.push_back({
            .page = paths.page.empty() ? nullptr : &screen.Find(place(paths.page)),
            .background = background,
            .label = FindOptional<Text>(root, button + paths.label),
            .noti = root.Find(button + "/Noti"),
            .lock = root.Find(button + "/Lock"),
            .isTag = background && background->GetSprite() && background->GetSprite()->name.starts_with("tab_"),
        });
        screen.Find(button).GetOrAddComponent<Button>().SetOnClick([this, i] {
            if (!m_gate || m_gate(i))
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

// Its neighbours stay partly visible, to show that there are more.
void TabBar::Reveal(int tab) const
{
    const ListLayout::Arrangement& arrangement = GetArrangement(*m_strip);
    const float peep = arrangement.pitch.x / 2;
    const float most = arrangement.pitch.x * static_cast<float>(tab) - peep;
    const float least = most + arrangement.pitch.x + 2 * (peep + arrangement.margin) - m_strip->GetViewLength();
    const float scroll = std::clamp(m_strip->GetScroll(), std::min(least, most), most);
    m_strip->ScrollTo(std::clamp(scroll, 0.0f, m_strip->GetMaxScroll()), RevealSeconds);
}

void TabBar::Select(int tab)
{
    m_selected = tab;
    if (m_strip)
        Reveal(tab);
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
    const bool isChosen = tab == m_selected;
    if (shown.background && shown.isTag)
        shown.background->SetSprite(GetSprite(isChosen ? "tab_on" : shown.isLocked ? "tab_lock" : "tab_off"));
    else if (shown.background)
        shown.background->GetObject().SetActive(isChosen);
    if (!shown.label)
        return;
    if (shown.isTag)
        shown.label->SetColour(isChosen         ? TextPalette::Dark
                               : shown.isLocked ? TextPalette::Locked
                                                : TextPalette::Quiet);
    else
        shown.label->SetColour(isChosen ? TextPalette::Cream : Faint);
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
