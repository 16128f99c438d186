#include "ui/components/ButtonCover.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/SpriteAtlasCache.h"

#include <fmt/format.h>

namespace lantern {

namespace {

constexpr Colour Grey{0.725f, 0.706f, 0.839f, 1};

// big_off for big_lit, small_off for small_unlit_down, and so on. Null for sprites that aren't buttons.
const Sprite* FindDisabledSprite(const Sprite& button)
{
    const std::string_view name = button.name;
    const size_t end = name.find('_');
    constexpr std::string_view Families[] = {"big", "button", "small"};
    return std::ranges::count(Families, name.substr(0, end)) ? GetSprite(fmt::format("{}_off", name.substr(0, end)))
                                                             : nullptr;
}

} // namespace

void ButtonCover::OnCreate()
{
    const SceneObject& button = *GetObject().GetParent();
    auto* image = button.GetComponent<Image>();
    if (!button.GetComponent<Button>() || !image || !image->GetSprite() || !FindDisabledSprite(*image->GetSprite()))
        return;
    m_button = image;
    GetObject().GetComponent<Image>()->SetEnabled(false);
}

void ButtonCover::FindLabels(const SceneObject& object)
{
    if (auto* text = object.GetComponent<Text>())
        m_labels.push_back({text, text->GetColour()});
    for (const auto& child : object.GetChildren())
        FindLabels(*child);
}

void ButtonCover::OnShow()
{
    if (!m_button)
        return;
    // The finger that bought the last possible upgrade may still be down.
    m_button->GetObject().GetComponent<Button>()->ShowPressed(false);
    m_enabledSprite = m_button->GetSprite();
    m_button->SetSprite(FindDisabledSprite(*m_enabledSprite));
    m_labels.clear();
    FindLabels(m_button->GetObject());
    for (const Label& label : m_labels)
        label.text->SetColour(Grey);
}

void ButtonCover::OnHide()
{
    if (!m_button)
        return;
    m_button->SetSprite(m_enabledSprite);
    for (const Label& label : m_labels)
        label.text->SetColour(label.colour);
}

} // namespace lantern
