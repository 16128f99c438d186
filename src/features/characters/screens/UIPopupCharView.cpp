/*
 * Shows one hero and is the source of the hero for the upgrade popups, which call FindHero. Reset
 * stores the hero and fills the model, skill text and stats; Refresh rewrites what upgrades or
 * party changes can alter. The party buttons act on the deck of the open DeckPage, or on the
 * current deck if no page is open, and close this view when they succeed.
 */
#include "features/characters/screens/UIPopupCharView.h"

#include "core/constants/Party.h"
#include "core/constants/UnlockStages.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/screens/DeckPage.h"
#include "features/characters/screens/UIPopupChar.h"
#include "features/characters/screens/UIPopupCharEquipProcess.h"
#include "features/characters/screens/UIPopupCharTranscendResult.h"
#include "features/events/GuideProgress.h"
#include "player/PlayerData.h"
#include "tables/QuestRows.h"
#include "tables/StatNames.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/LongText.h"
#include "ui/shared/ModelSlot.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharView);

namespace {

// Each entry ties a button to its unlock stage and the popup it opens. The weapon has stage 0, so
// it doesn't wait for one.
constexpr CardFeature Features[] = {
    {"btnPotential", GameConstants::ArenaUnlockStage, PopupId::UIPopupCharPotential},
    {"btnWeapon", 0, PopupId::UIPopupCharWeapon},
    {"btnIfrit", GameConstants::IfritUnlockStage, PopupId::UIPopupCharIfrit},
    {"btnFame", GameConstants::ArenaGlobalUnlockStage, PopupId::UIPopupCharFame},
};

// Hero id 12 takes its skill text from text id 120.
constexpr int DescriptionText = 10; // times the hero's id

} // namespace

void UIPopupCharViewItem::Reset(const OwnedCharacter& hero, StatType stat) const
{
    Find<Image>("Icon").SetSprite(GetSprite(GameUtil::GetStatIconName(stat)));
    SetText("Text", GameUtil::GetCharStatName(stat));
    SetText("TextDesc", GameUtil::FormatBigNumber(hero.GetStat(stat)));
    // Shades every second row: stats 0, 2, 4 and so on.
    SetShown("Bg", ToInt(stat) % 2 == 0);
}

UIPopupCharView::UIPopupCharView()
    : CardScreen({.features = Features,
                  .levelReset = PopupId::UIPopupCharLevelReset,
                  .tooHighToReset = TextId::HeroLevelTooHighToReset,
                  .stars = "Info",
                  .names = "Info/Info",
                  .buttons = "ButtonInfo"})
{
}

void UIPopupCharView::OnCreate()
{
    CardScreen::OnCreate();
    m_stats.Create(*this, "Info/Scroll View/Viewport/Content/UIPopupCharViewItem", {.pitch = 68, .margin = 10});
    Bind("ButtonInfo/btnEquip", &UIPopupCharView::OnClickEquip);
    Bind("ButtonInfo/btnUnEquip", &UIPopupCharView::OnClickUnEquip);
    Bind("TopInfo/btnDesc", &UIPopupCharView::OpenScreen, PopupId::UIPopupCharViewDesc);
    Bind("TopInfo/btnIllu", &UIPopupCharView::OpenScreen, PopupId::UIPopupCharViewIllu);
    Bind("TopInfo/btnCostume", &UIPopupCharView::OpenScreen, PopupId::UIPopupCharViewCostume);
}

void UIPopupCharView::Reset()
{
    const CharacterCollection& heroes = Player().Characters();
    const GuideProgress& guide = Player().Guide();
    // Both parts are needed: the current guide step counts only while the guide is in its GUIDE
    // state.
    const bool bLevelReset = guide.GetState() == GuideState::GUIDE &&
                             guide.GetCurrent().GetRow().GetProgressType() == GuideProgressType::CHAR_LEVEL_RESET;
    Reset(*heroes.GetCharacter(bLevelReset ? GameConstants::StartCharacterIds.front() : heroes.GetDeckMain()));
}

void UIPopupCharView::Reset(OwnedCharacter& hero)
{
    // Set first, because ShowStats reads the member and not the parameter.
    m_hero = &hero;
    for (const char* path : {"TopInfo/Char/Char", "Info/Char/Char"})
        ShowModel(Find(path), hero.GetModelName());
    ShowLongText(Find("Info/Skill/Scroll View"), GetText(hero.GetId() * DescriptionText));
    // A newly shown hero starts at the top of the list, while Refresh keeps the position so that
    // an upgrade doesn't move it.
    ShowStats(ListScroll::ToStart);
    Show(hero);
}

OwnedCharacter& UIPopupCharView::FindHero()
{
    // An open view must already have been given its hero by Reset. Without a view, as when a popup
    // is opened directly, the leader stands in and has to exist in the collection.
    const auto* view = Opened<UIPopupCharView>();
    const CharacterCollection& heroes = Player().Characters();
    return view ? *view->m_hero : *heroes.GetCharacter(heroes.GetDeckMain());
}

// --- display ---

void UIPopupCharView::Refresh()
{
    CardScreen::Refresh();
    Find<Image>("Info/Role/Icon").SetSprite(GetSprite(GameUtil::GetClassIconName(m_hero->GetRoleType())));
    SetText("Info/Info/TextPower", GameUtil::FormatBigNumber(m_hero->GetPower()));
    ShowStats(ListScroll::Keep);
    // For a member the equip button offers a move to another slot, and only a member can be
    // removed.
    const bool bMember = GetParty().Contains(m_hero->GetId());
    SetText("ButtonInfo/btnEquip/Text", GetText(bMember ? TextId::ButtonMove : TextId::ButtonTakeAlong));
    SetShown("ButtonInfo/btnUnEquip/Dimmed", !bMember);
}

void UIPopupCharView::ShowStats(ListScroll scroll)
{
    // Shows the stats from 0 up to and including DODGE; any that follow in StatType are left out.
    constexpr int Shown = ToInt(StatType::DODGE) + 1;
    m_stats.FillCount(
        Shown, [this](UIPopupCharViewItem& row, size_t stat) { row.Reset(*m_hero, static_cast<StatType>(stat)); },
        scroll);
}

// --- taps ---

void UIPopupCharView::ShowNeighbour(int offset)
{
    const CharacterCollection& heroes = Player().Characters();
    // Goes through the full Reset, so the model and skill text change along with the stats.
    Reset(*heroes.GetCharacter(heroes.GetNeighbourCharacter(m_hero->GetId(), offset)));
}

void UIPopupCharView::ShowAscension(int id)
{
    // Looks the hero up by id instead of using the shown one, so the result fits whichever card
    // was ascended.
    Open<UIPopupCharTranscendResult>(*Player().Characters().GetCharacter(id));
}

void UIPopupCharView::OpenScreen(PopupId screen)
{
    UIManager::Instance().OpenScreen(screen);
}

void UIPopupCharView::OnClickResetLevel()
{
    Player().Guide().AddProgress(GuideProgressType::CHAR_LEVEL_RESET,
                                 1); // also if it is refused, so that the guide isn't stuck
    CardScreen::OnClickResetLevel();
}

// --- the deck that is being edited, else the party ---

const Deck& UIPopupCharView::GetParty() const
{
    DeckPage* page = DeckPage::GetOpen();
    return page ? page->GetDeck() : Player().Characters().GetCurrentDeck();
}

void UIPopupCharView::OnClickEquip()
{
    // Slots are picked on a DeckPage, so without one the hero screen is opened first. The page is
    // then fetched again and checked, because it may still not be there, and it can refuse the
    // hero.
    if (!DeckPage::GetOpen())
        Open<UIPopupChar>();
    const DeckPage* page = DeckPage::GetOpen();
    if (!page || !page->CanTake(*m_hero))
        return;
    // The prompt opens before this view closes, so that it is already there with its hero when the
    // page below is sorted.
    Open<UIPopupCharEquipProcess>(*m_hero);
    OnClickEsc();
}

void UIPopupCharView::OnClickUnEquip()
{
    const Deck& party = GetParty();
    if (!party.Contains(m_hero->GetId()))
        return;
    // The last member has to stay, so a party is never emptied here.
    if (party.CountMembers() <= 1)
        return ShowMessage(TextId::PartyNeedsHero);
    // An open page changes its own deck. Otherwise the current deck is changed directly and the
    // change applied in the background, without waiting for it before the view closes.
    if (DeckPage* page = DeckPage::GetOpen()) {
        page->RemoveFromDeck(*m_hero);
    } else {
        CharacterCollection& heroes = Player().Characters();
        // GetParty returns a const deck, so the one to change is fetched again by its index.
        heroes.GetDeck(heroes.GetCurrentDeckIndex()).Remove(m_hero->GetId(), heroes);
        heroes.ApplyDeckChangeAsync().Forget();
    }
    OnClickEsc();
}

void UIPopupCharView::OnClickEsc()
{
    UIPopupBase::OnClickEsc();
    // Sorted after closing, since upgrades made here may have changed the hero's place in the
    // list.
    if (DeckPage* page = DeckPage::GetOpen())
        page->Sort();
}

} // namespace lantern
