#include "ui/pieces/TabBar.h"

#include <fmt/format.h>

namespace lantern {

namespace {

constexpr Colour ChosenTint{1, 1, 1, 1};
constexpr Colour OtherTint{0.5f, 0.5f, 0.5f, 1};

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

} // namespace

void TabBar::Create(const View& screen, int count, const Paths& paths, std::function<void(int)> selected)
{
    m_selectedHandler = std::move(selected);
    const SceneObject& root = screen.GetObject();
    const auto colourOf = [](const Graphic* graphic) { return graphic ? graphic->GetColour() : Colour(); };
    for (int i = 0; i < count; ++i) {
        const auto place = [&](const std::string& path) { return fmt::format(fmt::runtime(path), paths.first + i); };
        const std::string button = place(paths.button);
        auto* background = FindOptional<Image>(root, button + paths.background);
        auto* label = FindOptional<Text>(root, button + paths.label);
        m_tabs.push_back({
            .page = paths.page.empty() ? nullptr : &screen.Find(place(paths.page)),
            .background = background,
            .label = label,
            .backgroundColour = colourOf(background),
            .labelColour = colourOf(label),
            .noti = root.Find(button + "/Noti"),
            .lock = root.Find(button + "/Lock"),
        });
        screen.Find(button).GetOrAddComponent<Button>().SetOnClick([this, i] {
            if (!m_gate || m_gate(i))
                Select(i);
        });
    }
}

void TabBar::Select(int tab)
{
    m_selected = tab;
    for (int i = 0; i < GetCount(); ++i) {
        const Tab& other = m_tabs[static_cast<size_t>(i)];
        SetShown(other.page, i == tab);
        const Colour& tint = i == tab ? ChosenTint : OtherTint;
        if (other.background)
            other.background->SetColour(other.backgroundColour * tint);
        if (other.label)
            other.label->SetColour(other.labelColour * tint);
    }
    if (m_selectedHandler)
        m_selectedHandler(tab);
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
    SetShown(m_tabs[static_cast<size_t>(tab)].lock, locked);
}

} // namespace lantern
