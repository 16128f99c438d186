/*
 * Shows a hero's model together with a story panel that slides up and down. Show stores the hero
 * and draws it, and RefreshStory sets the panel from m_bStoryOpen and the hero's lock. Both ways
 * of changing the hero, Reset and MoveChar, go through Show, so m_hero is set before the story is
 * drawn.
 */
#include "features/characters/screens/UIPopupCharViewIllu.h"

#include "core/TextId.h"
#include "engine/ui/ScrollView.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/LongText.h"
#include "ui/shared/ModelSlot.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupCharViewIllu);

namespace {

// Hero 7, for example, has its story in text 700.
constexpr int StoryText = 100; // times the hero's id
constexpr float OpenY = 420;
constexpr float ClosedY = -50;

} // namespace

void UIPopupCharViewIllu::OnCreate()
{
    Bind("TopInfo/btnLeft", &UIPopupCharViewIllu::MoveChar, -1);
    Bind("TopInfo/btnRight", &UIPopupCharViewIllu::MoveChar, 1);
    // The empty part binds btnStory itself, the other two its children.
    for (const char* part : {"", "/Sign", "/Scroll View"}) // the sign stands out, and the list takes the taps on it
        Bind(fmt::format("TopInfo/btnStory{}", part), &UIPopupCharViewIllu::OnClickStory);
}

void UIPopupCharViewIllu::Reset()
{
    Show(UIPopupCharView::FindHero());
}

void UIPopupCharViewIllu::Show(OwnedCharacter& hero)
{
    m_hero = &hero;
    ShowModel(Find("Char/Char"), hero.GetModelName());
    RefreshStory();
}

// Also switches the hero's screen below.
void UIPopupCharViewIllu::MoveChar(int direction)
{
    const int charId = Player().Characters().GetNeighbourCharacter(m_hero->GetId(), direction);
    // The own id means there is no other hero to show.
    if (charId == m_hero->GetId())
        return;
    OwnedCharacter& hero = *Player().Characters().GetCharacter(charId);
    if (auto* view = Opened<UIPopupCharView>())
        view->Reset(hero);
    Show(hero);
}

void UIPopupCharViewIllu::OnClickStory()
{
    m_bStoryOpen = !m_bStoryOpen;
    RefreshStory();
}

// Works from the current state alone, so it serves both a tap and a change of hero; an open panel
// stays open for the next hero.
void UIPopupCharViewIllu::RefreshStory()
{
    Find("TopInfo/btnStory").SetY(m_bStoryOpen ? OpenY : ClosedY);
    Find("TopInfo/btnStory/Arrow").SetRotation({0, 0, m_bStoryOpen ? 180.0f : 0.0f});
    SceneObject& list = Find("TopInfo/btnStory/Scroll View");
    const bool bLocked = m_hero->IsLocked();
    SetShown("TopInfo/btnStory/Scroll View/Viewport/Content/Lock", bLocked);
    // The lock notice replaces the story, so there is nothing to scroll.
    list.GetComponent<ScrollView>()->SetDraggable(!bLocked);
    ShowLongText(list, bLocked ? GetText(TextId::StoryLocked) : GetText(m_hero->GetId() * StoryText));
}

} // namespace lantern
