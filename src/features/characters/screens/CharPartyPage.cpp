#include "features/characters/screens/CharPartyPage.h"

#include "core/constants/Party.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/screens/UIPopupCharTranscendResultAll.h"
#include "features/events/GuideProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "ui/shared/LitButton.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

CharacterCollection& Heroes()
{
    return Player().Characters();
}

} // namespace

void CharPartyPage::OnCreate()
{
    DeckPage::OnCreate();
    Bind("Equip/Deck/Slot", &CharPartyPage::ShowDeckList, true);
    Bind("Equip/Deck/DeckOn/Bg", &CharPartyPage::ShowDeckList, false);
    for (int deck = 0; deck < GameConstants::CharDeckCount; ++deck) {
        const std::string path = fmt::format("Equip/Deck/DeckOn/GridSlot/Slot ({})", deck + 1);
        SetText(path + "/Text", std::to_string(deck + 1));
        Bind(path, &CharPartyPage::OnClickDeckSlot, deck);
    }
    Bind("BottomInfo/btnCompose", &CharPartyPage::OnClickAscendAll);
}

void CharPartyPage::Refresh(ListScroll scroll)
{
    DeckPage::Refresh(scroll);
    const int current = Heroes().GetCurrentDeckIndex();
    SetText("Equip/Deck/Slot/Text", std::to_string(current + 1));
    if (scroll == ListScroll::ToStart)
        ShowDeckList(false);
    for (int deck = 0; deck < GameConstants::CharDeckCount; ++deck)
        SetLit(Find(fmt::format("Equip/Deck/DeckOn/GridSlot/Slot ({})", deck + 1)), deck == current);
    SetReady(Find("BottomInfo/btnCompose"), Heroes().CanTranscendAny());
}

// --- the party ---

Deck& CharPartyPage::GetDeck()
{
    return Heroes().GetDeck(Heroes().GetCurrentDeckIndex());
}

int CharPartyPage::GetMemberLimit() const
{
    return Heroes().GetDeckSlotLimit();
}

void CharPartyPage::SortHeroes()
{
    Heroes().SortForList();
}

void CharPartyPage::AutoFill()
{
    Heroes().AutoFillDeck();
    Player().Guide().AddProgress(GuideProgressType::CHAR_AUTO_EQUIP, 1);
    Heroes().ReportParty();
}

void CharPartyPage::OnJoined(const OwnedCharacter&)
{
    Heroes().ReportParty();
}

void CharPartyPage::OnChanged()
{
    m_bChanged = true;
    Player().Host().RespawnTeam();
}

void CharPartyPage::OnClickDeckSlot(int deck)
{
    ShowDeckList(false);
    Heroes().SetCurrentDeckIndex(deck);
    OnChanged();
    Refresh();
}

void CharPartyPage::SaveChanges()
{
    if (std::exchange(m_bChanged, false))
        Player().Host().SaveInBackground();
}

// --- ascension ---

Task<> CharPartyPage::OnClickAscendAll()
{
    const std::vector<int> heroes = Heroes().TranscendAll();
    if (heroes.empty()) // counts the tap, so that the guide isn't stuck
        co_return Player().Guide().AddProgress(GuideProgressType::CHAR_TRANSCEND, 1);
    co_await Player().Host().SaveAsync();
    Refresh();
    Open<UIPopupCharTranscendResultAll>(heroes);
}

} // namespace lantern
