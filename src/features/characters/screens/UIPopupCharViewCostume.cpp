/*
 * Shows one hero's costumes and changes them. Show takes a hero and selects the costume it wears,
 * Select changes the selection, and both end in Refresh, which finds the costume again by its id
 * and redraws models, stats, list and buttons from it. The tasks behind the buttons change the
 * player's data, wait for the claim or the save, and then call Refresh for whatever is selected by
 * that time. m_hero must be set by Show before anything else runs.
 */
#include "features/characters/screens/UIPopupCharViewCostume.h"

#include "battle/BattleModeManager.h"
#include "core/constants/Growth.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/screens/UIPopupCharCostumeTranscendResult.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/shared/CostText.h"
#include "ui/shared/ModelSlot.h"
#include "ui/shared/RarityLabel.h"
#include "ui/shared/TextPopup.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

LANTERN_SCREEN(UIPopupCharViewCostume);

namespace {
constexpr float CostumePitch = 350;
constexpr float ListMargin = 40;
constexpr float ListWidth = 1050;
} // namespace

// --- a costume in the list ---

void UIPopupCharViewCostumeItem::OnCreate()
{
    m_card = &Find("UIPopupCharCostumeItem").AddComponent<UIPopupCharCostumeItem>();
}

// A null costume stands for the hero without one, the entry that ShowCostumes puts first; the card
// gets the null as it is.
void UIPopupCharViewCostumeItem::Reset(const OwnedCharacter& hero, const CostumeData* costume, bool bSelected) const
{
    m_card->Reset(hero, costume);
    SetShown("Select", bSelected);
}

// --- the screen ---

void UIPopupCharViewCostume::OnCreate()
{
    m_costumes.Create(*this, "ButtonInfo/Scroll View/Viewport/Content/UIPopupCharViewCostumeItem",
                      {.pitch = CostumePitch, .margin = ListMargin, .scrollTime = 0.01f});
    m_stats.Create(*this, "ButtonInfo/Value/Scroll View/Viewport/Content/UIPopupCharCostumeTranscendResultItem",
                   {.columns = 2, .pitch = 90});
    Bind("ButtonInfo/btnLeft", &UIPopupCharViewCostume::MoveChar, -1);
    Bind("ButtonInfo/btnRight", &UIPopupCharViewCostume::MoveChar, 1);
    Bind("ButtonInfo/btnBuy", &UIPopupCharViewCostume::OnClickBuy);
    Bind("ButtonInfo/btnEquip", &UIPopupCharViewCostume::EquipAsync);
    Bind("ButtonInfo/btnTranscend", &UIPopupCharViewCostume::TranscendAsync);
    Bind("ButtonInfo/btnReturn", &UIPopupCharViewCostume::ReturnAsync);
    Bind("TopInfo/btnCostume", &UIPopupCharViewCostume::ToggleButtonInfo);
    Bind("TopInfo/btnDesc", &UIPopupCharViewCostume::OnClickDesc);
}

void UIPopupCharViewCostume::Reset()
{
    Show(UIPopupCharView::FindHero());
}

// The id must be set before ShowCostumes, which uses it to mark and scroll to the worn costume.
// The list is filled once more by Refresh, but that call keeps the scroll position. m_costume
// still belongs to the previous selection until Refresh looks it up.
void UIPopupCharViewCostume::Show(OwnedCharacter& hero)
{
    m_hero = &hero;
    ShowRarity(Find("TopInfo/Rarity"), hero.GetRarity());
    ShowFullScreen(false);
    m_nCostumeID = hero.GetCostumeId();
    ShowCostumes(ListScroll::ToStart);
    Refresh();
}

void UIPopupCharViewCostume::Select(int costumeId)
{
    m_nCostumeID = costumeId;
    Refresh();
}

void UIPopupCharViewCostume::Refresh()
{
    // This comes first because the models, the stat rows and the buttons below all read m_costume.
    // Without a costume it is null and the hero's own model is shown.
    m_costume = Player().Costumes().FindCostume(m_hero->GetId(), m_nCostumeID);
    // All three places get the model, also the hidden ones, so that ShowFullScreen only has to
    // switch objects on and off.
    for (const char* path : {"TopInfo/Char/Char", "Info/Char/Char", "Whole/Char/Char"})
        ShowModel(Find(path), m_costume ? m_costume->GetRow().GetModelName() : m_hero->GetRow().GetModelName());
    // One row for each stat number from 0 up to and including HP_RECOVER, hence the + 1.
    m_stats.FillCount(
        static_cast<size_t>(ToInt(StatType::HP_RECOVER)) + 1,
        [this](UIPopupCharCostumeTranscendResultItem& row, size_t stat) {
            row.Reset(m_costume, static_cast<int>(stat), false);
        },
        ListScroll::Keep);
    // The list is filled again because the selection mark may have moved to another item.
    ShowCostumes(ListScroll::Keep);
    ShowButtons();
}

void UIPopupCharViewCostume::ShowCostumes(ListScroll scroll)
{
    std::vector<const CostumeData*> costumes{nullptr}; // the hero without a costume comes first
    size_t selected = 0;
    for (const CostumeData* costume : Player().Costumes().GetCostumes(m_hero->GetId())) {
        // If the hero wears a disabled costume, no item matches the id and the list scrolls to its
        // start.
        if (!costume->GetRow().IsEnabled())
            continue;
        // The size before push_back is the index this costume is about to get. The first real
        // costume gets 1, because the null entry already takes 0.
        if (costume->GetCostumeId() == m_nCostumeID)
            selected = costumes.size();
        costumes.push_back(costume);
    }
    // A short list is centred.
    SceneObject& list = Find("ButtonInfo/Scroll View");
    // Two entries need 2 * 350 + 40 = 740 and get a list of that width; three would need 1090, so
    // from there on the width stays at 1050 and the list scrolls.
    const float length = static_cast<float>(costumes.size()) * CostumePitch + ListMargin;
    list.SetSizeDelta({std::min(ListWidth, length), list.GetSizeDelta().y});
    m_costumes.Fill(
        costumes,
        [this](UIPopupCharViewCostumeItem& item, const CostumeData* costume) {
            // 0 is also the value of m_nCostumeID when nothing is worn, so the null entry is
            // marked by the same comparison as the others.
            const int costumeId = costume ? costume->GetCostumeId() : 0;
            item.Reset(*m_hero, costume, costumeId == m_nCostumeID);
            item.SetOnClick([this, costumeId] { Select(costumeId); });
        },
        ListScroll::Keep);
    // Scrolls to the entry before the selected one, so that the player sees there is more in that
    // direction: index 3 scrolls to 2, while 0 and 1 both scroll to 0.
    if (scroll == ListScroll::ToStart)
        m_costumes.ScrollTo(selected > 0 ? selected - 1 : 0, 0.01f);
}

// Derives all button states from m_costume, m_nCostumeID and the player's goods, so it has to run
// again after each change to one of them. Having no costume counts as the highest ascension,
// because there is nothing to ascend.
void UIPopupCharViewCostume::ShowButtons() const
{
    const double pieces = Player().Profile().GetGoods(GoodsType::COSTUME_PIECE);
    SetText("ButtonInfo/Goods/Text", GameUtil::FormatThousands(static_cast<std::int64_t>(std::llround(pieces))));

    Cost copies{.held = m_costume ? static_cast<double>(m_costume->GetQuantity()) : 0, .bPlain = true};
    const bool bHighest = !m_costume || m_costume->GetTranscend() >= GameConstants::CostumeTranscendMax;
    // Copies are of no more use for ascending once the maximum is reached, so the return button
    // then takes the place of the ascend button. Exactly one of the two is shown.
    const bool bSpare = m_costume && bHighest && copies.held > 0;
    SetShown("ButtonInfo/btnReturn", bSpare);
    SetShown("ButtonInfo/btnTranscend", !bSpare);
    SetText("ButtonInfo/btnReturn/TextDesc", fmt::format("{}/1", copies.held));
    // An ascension is shown as costing one copy. At the maximum, or without a costume, no needed
    // amount is set.
    if (!bHighest)
        copies.needed = 1;
    ShowCost(Find("ButtonInfo/btnTranscend"), copies);

    const bool bBuyable = m_costume && m_costume->NeedsCopies();
    SetText("ButtonInfo/btnBuy/TextDesc", bBuyable ? GameUtil::FormatThousands(GameConstants::CostumeCraftCost) : "-");
    // OnClickBuy tests the same two conditions again and tells the player which one failed.
    SetShown("ButtonInfo/btnBuy/Dimmed", !bBuyable || pieces < GameConstants::CostumeCraftCost);

    const bool bEquipped = m_hero->GetCostumeId() == m_nCostumeID;
    SetShown("ButtonInfo/EquipDoing", bEquipped);
    SetShown("ButtonInfo/btnEquip", !bEquipped);
    // Going without a costume is possible at all times, so only a locked costume dims the button.
    SetShown("ButtonInfo/btnEquip/Dimmed", m_costume && m_costume->IsLocked());
}

// --- taps ---

void UIPopupCharViewCostume::MoveChar(int direction)
{
    const int charId = Player().Characters().GetNeighbourCharacter(m_hero->GetId(), direction);
    // Getting the hero's own id back means there is nobody to move to; the selection and the
    // scroll position then stay as they are.
    if (charId != m_hero->GetId())
        Show(*Player().Characters().GetCharacter(charId));
}

void UIPopupCharViewCostume::ToggleButtonInfo()
{
    // The visibility of ButtonInfo is the only record of the mode: while it is shown, the next tap
    // goes to full screen, otherwise back.
    ShowFullScreen(Find("ButtonInfo").IsActiveSelf());
}

// Shows only the model, as large as the screen.
void UIPopupCharViewCostume::ShowFullScreen(bool bFullScreen)
{
    SetShown("Whole", bFullScreen);
    // Only the Char part of TopInfo is hidden. Its btnCostume has to remain, since it is also the
    // way out of full screen.
    for (const char* path : {"ButtonInfo", "Info", "TopInfo/Char"})
        SetShown(path, !bFullScreen);
}

void UIPopupCharViewCostume::OnClickDesc()
{
    Open<UIPopupCharViewCostumeDesc>(
        GameUtil::Format(GetText(TextId::CostumeHelp), Player().Costumes().GetTotalBonus()));
}

void UIPopupCharViewCostume::OnClickBuy()
{
    // The entry without a costume gets this message too, as it can't be bought.
    if (!m_costume || !m_costume->NeedsCopies())
        return ShowMessage(TextId::CostumeCopiesFull);
    if (Player().Profile().GetGoods(GoodsType::COSTUME_PIECE) < GameConstants::CostumeCraftCost)
        return ShowMessage(TextId::NotEnough);
    UIManager::Instance().ShowPopupYesNo(GetText(TextId::AskBuyCostume), [this] { BuyAsync().Forget(); });
}

Task<> UIPopupCharViewCostume::BuyAsync()
{
    // The price is taken before the wait, so a further tap on the button during the claim is
    // checked against the reduced amount.
    Player().Profile().AddGoods(GoodsType::COSTUME_PIECE, -GameConstants::CostumeCraftCost);
    co_await ClaimAsync({RewardEntry(GoodsType::COSTUME, m_nCostumeID, 1, 1)}, RewardAddType::NONE);
    Refresh();
}

// The player may select another costume during this and the following saves.
Task<> UIPopupCharViewCostume::EquipAsync()
{
    // Keeps the hero of the tap, because MoveChar can point m_hero at another one while the save
    // is running.
    OwnedCharacter& hero = *m_hero;
    if (hero.GetCostumeId() == m_nCostumeID)
        co_return;
    if (m_costume && m_costume->IsLocked())
        co_return ShowMessage(TextId::CostumeNotOwned);
    hero.SetCostumeId(m_nCostumeID);
    PlayerProfile& profile = Player().Profile();
    // The profile stores a costume of its own, which has to follow when its picture is this hero.
    if (profile.GetProfileId() == hero.GetId())
        profile.SetCostumeId(m_nCostumeID);
    co_await Player().Host().SaveAsync();
    // Units already in battle hold their own costume id and need a reload of the model. The id is
    // taken from the hero and not from m_nCostumeID, which may be a different selection after the
    // wait.
    for (BattleUnit& unit : BattleModeManager::Get().GetTeam(TeamSide::PLAYER))
        if (unit.GetCharId() == hero.GetId()) {
            unit.SetCostumeId(hero.GetCostumeId());
            unit.SetReloadModel();
        }
    for (const LobbyPart path : {LobbyPart::PROFILE, LobbyPart::CHAR_SLOTS})
        Player().Host().RefreshLobby(path);
    Player().Host().RefreshScreen(PopupId::UIPopupDPS);
    Refresh();
}

Task<> UIPopupCharViewCostume::TranscendAsync()
{
    const OwnedCharacter& hero = *m_hero;
    // Kept for the result popup after the save, when m_costume may be another one. It can't be
    // null there: a null costume gives AtMaximum, which leaves the task below.
    CostumeData* costume = m_costume;
    const UpgradeResult result = costume ? costume->Transcend() : UpgradeResult::AtMaximum;
    if (result != UpgradeResult::Done)
        co_return ShowMessage(result == UpgradeResult::AtMaximum ? TextId::FullyAscended : TextId::NotEnough);
    Player().Host().RecalcStats();
    co_await Player().Host().SaveAsync();
    Refresh();
    Open<UIPopupCharCostumeTranscendResult>(hero, *costume);
}

Task<> UIPopupCharViewCostume::ReturnAsync()
{
    if (!m_costume)
        co_return;
    // The copies are refunded before the wait, so they belong to the costume selected at the tap
    // even if the selection changes during the claim.
    co_await ClaimAsync(m_costume->RefundSpareCopies(), RewardAddType::USER_COSTUME);
    Refresh();
}

// In full screen the first Esc only brings the panels back; the next one leaves the screen. The
// hero's screen is then reset, so that it shows a newly equipped costume.
void UIPopupCharViewCostume::OnClickEsc()
{
    if (!Find("ButtonInfo").IsActiveSelf())
        return ToggleButtonInfo();
    UIPopupBase::OnClickEsc();
    if (auto* view = Opened<UIPopupCharView>())
        view->Reset(*m_hero); // who may be another one by now
}

} // namespace lantern
