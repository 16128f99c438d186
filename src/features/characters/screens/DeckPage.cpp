#include "features/characters/screens/DeckPage.h"

#include "core/constants/Party.h"
#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/screens/UIPopupCharCameraProcess.h"
#include "features/characters/screens/UIPopupCharEquipProcess.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "player/PlayerData.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

namespace {
std::vector<DeckPage*> shownPages; // the last one is on top

// The next slot further back in the same column, or -1.
int FindSlotBehind(int slot)
{
    constexpr std::array Behind = {1, 3, 0, -1, 2}; // the middle, then one back, one forwards, two back, two forwards
    const int behind = Behind[static_cast<size_t>(slot % 5)];
    return behind < 0 ? -1 : slot - slot % 5 + behind;
}
} // namespace

DeckPage* DeckPage::GetOpen()
{
    return shownPages.empty() ? nullptr : shownPages.back();
}

void DeckPage::OnShow()
{
    shownPages.push_back(this);
}

void DeckPage::OnHide()
{
    std::erase(shownPages, this);
}

void DeckPage::OnCreate()
{
    for (int slot = 0; slot < GameConstants::DeckSlotCount; ++slot) {
        const std::string path = fmt::format("Equip/Point/UIPopupCharPointItem ({})", slot + 1);
        SceneObject& marker = Find(path);
        marker.SetPosition(GameConstants::DeckSlotUIPositions[static_cast<size_t>(slot)]);
        m_markers[static_cast<size_t>(slot)] = {&marker, &FindChild(marker, "BgOn"), &FindChild(marker, "BgOff")};
        Bind(path, &DeckPage::OnClickPoint, slot);
    }
    m_models.Create(Find("Equip/Char/Char"), [this](int slot) { OnClickPoint(slot); });
    m_crown = &Find("Equip/ImgCamera");
    m_cards.Create(*this, "Scroll View/Viewport/Content/UIPopupCharItem", {.columns = 5, .pitch = 250, .margin = 20});
    Bind("Equip/btnCamera", &DeckPage::OnClickCamera);
    Bind("Equip/btnAutoEquip", &DeckPage::OnClickAutoEquip);
    Bind("Equip/btnUnEquipAll", &DeckPage::OnClickUnEquipAll);
}

void DeckPage::Refresh(ListScroll scroll)
{
    if (scroll == ListScroll::ToStart)
        SortHeroes();
    SetText("Equip/TextMember", fmt::format("{}/{}", GetDeck().CountMembers(), GetMemberLimit()));
    ShowFormation();
    m_cards.Fill(
        Player().Characters().GetCharacters(),
        [this](UIPopupCharItem& card, const OwnedCharacter* hero) { ShowHero(card, *hero); }, scroll);
}

void DeckPage::ShowFormation()
{
    const Deck& deck = GetDeck();
    const auto* placing = Opened<UIPopupCharEquipProcess>();
    // A full party can only replace members.
    const bool bRoom = placing && (deck.CountMembers() < GetMemberLimit() || deck.Contains(placing->GetHero().GetId()));
    const bool bChoosing = placing || Opened<UIPopupCharCameraProcess>();
    const auto isFree = [&deck](int slot) { return slot >= 0 && deck.GetSlots()[static_cast<size_t>(slot)] <= 0; };
    m_models.SetCount(deck.CountMembers());
    for (int slot = 0; slot < GameConstants::DeckSlotCount; ++slot) {
        const int charId = deck.GetSlots()[static_cast<size_t>(slot)];
        const OwnedCharacter* member = charId > 0 ? Player().Characters().GetCharacter(charId) : nullptr;
        m_models.Show(slot, member ? member->GetModelName() : "", bRoom && isFree(FindSlotBehind(slot)));
        const SlotMarker& marker = m_markers[static_cast<size_t>(slot)];
        const bool bLit = bRoom || (bChoosing && member);
        marker.on->SetActive(bLit);
        marker.off->SetActive(!bLit);
        if (member && charId == deck.GetMainChar())
            m_crown->SetPosition(marker.object->GetParent()->GetPosition() + marker.object->GetPosition());
    }
}

void DeckPage::Sort()
{
    SortHeroes();
    Refresh();
}

// --- changes ---

void DeckPage::OnClickPoint(int slot)
{
    const int charId = GetDeck().GetSlots()[static_cast<size_t>(slot)];
    if (auto* placing = Opened<UIPopupCharEquipProcess>())
        return PlaceHero(placing->GetHero(), slot);
    if (charId <= 0)
        return;
    if (auto* choosing = Opened<UIPopupCharCameraProcess>()) {
        GetDeck().SetMainChar(charId);
        OnChanged();
        choosing->OnClickEsc();
    } else {
        Open<UIPopupCharView>(*Player().Characters().GetCharacter(charId));
    }
}

void DeckPage::PlaceHero(const OwnedCharacter& hero, int slot)
{
    Deck& deck = GetDeck();
    const bool bJoins = !deck.Contains(hero.GetId());
    if (bJoins && deck.GetSlots()[static_cast<size_t>(slot)] <= 0 && deck.CountMembers() >= GetMemberLimit())
        return ShowMessage(TextId::PartyFull);
    deck.Place(slot, hero.GetId(), Player().Characters());
    if (bJoins)
        OnJoined(hero);
    OnChanged();
    SoundService::Instance().PlaySound(SoundId::UI_EQUIP);
    SortHeroes();
    Opened<UIPopupCharEquipProcess>()->OnClickEsc();
}

void DeckPage::RemoveFromDeck(const OwnedCharacter& hero)
{
    GetDeck().Remove(hero.GetId(), Player().Characters());
    OnChanged();
}

void DeckPage::OnClickCamera()
{
    if (!Opened<UIPopupCharEquipProcess>())
        Open<UIPopupCharCameraProcess>();
}

void DeckPage::OnClickAutoEquip()
{
    AutoFill();
    OnChanged();
    Refresh();
}

void DeckPage::OnClickUnEquipAll()
{
    UIManager::Instance().ShowPopupYesNo(GetText(TextId::AskSendAllHome), [this] {
        GetDeck().ClearExceptMain();
        OnChanged();
        Sort();
    });
}

} // namespace lantern
