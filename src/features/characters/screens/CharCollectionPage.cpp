#include "features/characters/screens/CharCollectionPage.h"

#include "core/GameNumber.h"
#include "core/GoodsTypes.h"
#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "player/PlayerData.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/shared/LitButton.h"
#include "ui/UIManager.h"

#include <cmath>

namespace lantern {

namespace {

RewardList MakeCrystals(int count)
{
    return count > 0 ? RewardList{RewardEntry(GoodsType::CRYSTAL, count)} : RewardList();
}

} // namespace

void UIPopupCollectionItem::Reset(const OwnedCharacter& hero, CollectionKind kind, int step) const
{
    SetText("TextName", kind == CollectionKind::LEVEL ? GameUtil::Format(GetText(TextId::ReachLevel),
                                                                         (step + 1) * OwnedCharacter::LevelsPerReward)
                                                      : GameUtil::Format(GetText(TextId::ReachAscension), step + 1));
    SetText("Reward/Text", fmt::format("x{}", hero.GetCollectionReward(kind, step)));
    const bool bReceived = step < hero.GetReceivedSteps(kind);
    const bool bReached = step < hero.GetReachedSteps(kind);
    SetShown("TextComplete", bReceived);
    SetShown("Reward/Receive", bReceived);
    SetShown("btnReceive", bReached && !bReceived);
    SetShown("TextProgress", !bReached && !bReceived);
}

void CharCollectionPage::OnCreate()
{
    m_steps.Create(*this, "Equip/Scroll View/Viewport/Content/UIPopupCharCollectionItem", {.pitch = 128, .margin = 10});
    m_cards.Create(*this, "Scroll View/Viewport/Content/UIPopupCharItem", {.columns = 5, .pitch = 250, .margin = 20});
    m_kinds.Create(*this, ToInt(CollectionKind::MAX), {.button = "Equip/Tab/Tab{}"},
                   [this](int) { ShowHero(ListScroll::ToStart); });
    Find("Equip/btnDesc").GetOrAddComponent<Button>().SetOnClick([] {
        UIManager::Instance().OpenScreen(PopupId::UIPopupCharViewDesc);
    });
    Bind("BottomInfo/btnCompose", &CharCollectionPage::OnClickReceiveAll);
}

void CharCollectionPage::Refresh(ListScroll scroll)
{
    const auto& heroes = Player().Characters().GetCharacters();
    if (scroll == ListScroll::ToStart) {
        m_hero = heroes.GetOrder().front();
        m_kinds.Select(m_kinds.GetSelected());
    } else {
        ShowHero(scroll);
    }
    m_cards.Fill(
        heroes,
        [this](UIPopupCharItem& card, OwnedCharacter* hero) {
            card.Reset(*hero);
            card.SetShown("Select", hero == m_hero);
            card.SetShown("Noti", hero->HasAnyCollectionReward());
            card.SetOnClick([this, hero] { Select(*hero); });
        },
        scroll);
    SetReady(Find("BottomInfo/btnCompose"), Player().Characters().HasAnyCollectionReward());
}

void CharCollectionPage::Select(OwnedCharacter& hero)
{
    m_hero = &hero;
    m_kinds.Select(ToInt(CollectionKind::LEVEL));
    Refresh(ListScroll::Keep); // the selection frame on the cards
}

// Scrolls to the next reward, also when the player has claimed one.
void CharCollectionPage::ShowHero(ListScroll scroll)
{
    const auto bonus = [this](StatType stat) { // bonus to the whole party
        return GameUtil::FormatBigNumber(m_hero->IsLocked() ? 0 : std::round(m_hero->GetStat(stat) * 0.1));
    };
    SetText("Equip/Desc/Text",
            GameUtil::Format(GetText(TextId::CollectionBonus), bonus(StatType::ATTACK), bonus(StatType::DEFENSE),
                             bonus(StatType::HP), bonus(StatType::HP_RECOVER)));
    for (const CollectionKind kind : EnumMembers<CollectionKind>())
        m_kinds.SetNoti(ToInt(kind), m_hero->HasCollectionReward(kind));
    const auto kind = static_cast<CollectionKind>(m_kinds.GetSelected());
    m_steps.FillCount(
        static_cast<size_t>(OwnedCharacter::CountCollectionSteps(kind)),
        [this, kind](UIPopupCollectionItem& row, size_t index) {
            const int step = static_cast<int>(index);
            row.Reset(*m_hero, kind, step);
            row.Find("btnReceive").GetOrAddComponent<Button>().SetOnClick([this, step] { OnClickReceive(step); });
        },
        ListScroll::Keep);
    const int received = m_hero->GetReceivedSteps(kind);
    if (std::exchange(m_shownReceived, received) != received || scroll == ListScroll::ToStart)
        m_steps.ScrollTo(static_cast<size_t>(std::max(0, received - 1)), 0.05f);
}

Task<> CharCollectionPage::OnClickReceive(int step)
{
    const auto kind = static_cast<CollectionKind>(m_kinds.GetSelected());
    co_await ClaimAsync(MakeCrystals(m_hero->ReceiveCollection(kind, step)), RewardAddType::USER_CHAR);
    RefreshScreen();
}

Task<> CharCollectionPage::OnClickReceiveAll()
{
    co_await ClaimAsync(MakeCrystals(Player().Characters().ReceiveAllCollections()), RewardAddType::USER_CHAR);
    RefreshScreen();
}

} // namespace lantern
