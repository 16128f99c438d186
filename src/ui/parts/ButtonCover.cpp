#include "ui/parts/ButtonCover.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/SpriteAtlasCache.h"

#include <fmt/format.h>

namespace lantern {

namespace {

constexpr Colour Grey{0.725f, 0.706f, 0.839f, 1};

// big_lit, small_unlit_down ... have a grey brother: big_off, small_off.
const Sprite* FindGrey(const Sprite& paper)
{
    const std::string_view name = paper.name;
    const size_t end = name.find('_');
    constexpr std::string_view Families[] = {"big", "button", "small"};
    return std::ranges::count(Families, name.substr(0, end)) ? GetSprite(fmt::format("{}_off", name.substr(0, end)))
                                                             : nullptr;
}

} // namespace

void ButtonCover::OnCreate()
{
    const SceneObject& button = *GetObject().GetParent();
    auto* paper = button.GetComponent<Image>();
    if (!button.GetComponent<Button>() || !paper || !paper->GetSprite() || !FindGrey(*paper->GetSprite()))
        return;
    m_paper = paper;
    GetObject().GetComponent<Image>()->SetEnabled(false);
}

void ButtonCover::FindWords(const SceneObject& object)
{
    if (auto* text = object.GetComponent<Text>())
        m_words.push_back({text, text->GetColour()});
    for (const auto& child : object.GetChildren())
        FindWords(*child);
}

void ButtonCover::OnShow()
{
    if (!m_paper)
        return;
    // The step that can't be repeated was bought by a finger that is still down.
    m_paper->GetObject().GetComponent<Button>()->ShowPressed(false);
    m_sprite = m_paper->GetSprite();
    m_paper->SetSprite(FindGrey(*m_sprite));
    m_words.clear();
    FindWords(m_paper->GetObject());
    for (const Word& word : m_words)
        word.text->SetColour(Grey);
}

void ButtonCover::OnHide()
{
    if (!m_paper)
        return;
    m_paper->SetSprite(m_sprite);
    for (const Word& word : m_words)
        word.text->SetColour(word.colour);
}

} // namespace lantern
