/*
 * Shows the potential slots of the hero found by UIPopupCharView, lets a tap lock or unlock a
 * slot, and rerolls the others through a button that repeats while held. Rolls and lock changes
 * are asynchronous; when they succeed they end in Refresh, which rewrites the stones, the cost and
 * the rows. Reset must set the hero before a roll, a tap or a refresh.
 */
#include "features/characters/screens/UIPopupCharPotential.h"

#include "core/constants/Colours.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Device.h"
#include "features/characters/OwnedCharacter.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/StatNames.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <cmath>

namespace lantern {

LANTERN_SCREEN(UIPopupCharPotential);

// --- an option ---

void UIPopupCharPotentialItem::Reset(OwnedCharacter& hero, int index) const
{
    const CharPotentialSlot& slot = hero.GetPotentials().at(static_cast<size_t>(index));
    Find("Lock").SetOpacity(slot.IsLocked() ? 1 : 0.35f);
    SetText("TextName", GameUtil::Format(GetText(TextId::AscensionNumber), index + 1));
    // The grade is added to the first rarity's text id, so those texts must be consecutive and in
    // the order of the grades.
    SetText("TextRarity", fmt::format("[{}]", GetText(ToInt(TextId::RarityCommon) + slot.GetGrade())));
    // Options are numbered like the stats that they raise.
    SetText("TextDesc",
            slot.GetOption() == PotentialType::NONE
                ? "-"
                : fmt::format("{} +{}%", GameUtil::GetBonusStatName(static_cast<StatType>(ToInt(slot.GetOption()))),
                              GameUtil::FormatDecimals(slot.GetValue())));
    for (const char* path : {"TextRarity", "TextDesc"})
        Find<Text>(path).SetColour(GameConstants::RarityColors.at(static_cast<size_t>(slot.GetGrade())));
    // Slot index n opens at ascension n + 1. A hero with 2 ascensions has slots 0 and 1 open; slot
    // 2 is dimmed and names ascension 3.
    SetShown("Dimmed", index >= hero.GetTranscend());
    SetText("Dimmed/Text", GameUtil::Format(GetText(TextId::OpensAtAscension), index + 1));
}

// --- the screen ---

void UIPopupCharPotential::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/UIPopupCharPotentialItem", {.pitch = 137, .margin = 10});
    m_button = &Find("btnReset").AddComponent<RepeatButton>();
    // Repeats pass true as well, so a top grade that turns up during a hold brings up the question
    // before the next roll.
    m_button->SetAsyncStep({.delay = 0.2}, [this] { return RollAsync(true); });
    Bind("btnRate", &UIPopupCharPotential::OpenRateInfo);
}

void UIPopupCharPotential::Reset()
{
    m_hero = &UIPopupCharView::FindHero();
    Refresh();
}

void UIPopupCharPotential::Refresh()
{
    const double held = Player().Profile().GetGoods(GoodsType::ARENA_STONE);
    const std::int64_t cost = m_hero->GetPotentialRerollCost();
    SetText("Goods/Text", GameUtil::FormatThousands(static_cast<std::int64_t>(std::llround(held))));
    SetText("btnReset/TextArenaStone", GameUtil::FormatThousands(cost));
    SetShown("btnReset/Dimmed", held < static_cast<double>(cost));
    // Runs after each successful roll and each lock change, so the scroll position is kept;
    // otherwise the list would jump while the player works on a lower slot.
    m_rows.FillCount(
        m_hero->GetPotentials().size(),
        [this](UIPopupCharPotentialItem& row, size_t number) {
            const int index = static_cast<int>(number);
            row.Reset(*m_hero, index);
            row.SetOnClick([this, index] { ToggleLock(index).Forget(); });
        },
        ListScroll::Keep);
}

// Stops rerolling when the connection is lost, since nothing can be saved.
void UIPopupCharPotential::OnUpdate()
{
    if (!IsInternetReachable())
        m_button->Release();
}

Task<> UIPopupCharPotential::RollAsync(bool bConfirm)
{
    SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
    const bool bAffordable =
        Player().Profile().GetGoods(GoodsType::ARENA_STONE) >= static_cast<double>(m_hero->GetPotentialRerollCost());
    // Asks only if the roll can be paid for; otherwise the roll below goes ahead and its result
    // leads to the message. Locked slots don't count, since they aren't rerolled.
    if (bConfirm && bAffordable && m_hero->HasTopGradeUnlockedPotential()) {
        // Ends the hold, so that no further rolls start behind the question. A yes makes a single
        // roll that skips the question.
        m_button->Cancel();
        co_return UIManager::Instance().ShowPopupYesNo(GetText(TextId::AskRerollLegendary),
                                                       [this] { RollAsync(false).Forget(); });
    }
    const UpgradeResult result = co_await m_hero->RollPotentialsAsync();
    const ScopedChangePop pop(Find("Scroll View"), true);
    if (result == UpgradeResult::Done)
        co_return Refresh();
    // Any result but Done ends the hold, or the same failure would be reported at each repeat.
    m_button->Cancel();
    // The message about stones is left out while a system message is up, so as not to cover it.
    if (result == UpgradeResult::NothingToDo)
        ShowMessage(TextId::NoSlotToReroll);
    else if (!UIManager::Instance().GetMessageSystemActive())
        ShowMessage(TextId::NotEnoughArenaStones);
}

Task<> UIPopupCharPotential::ToggleLock(int index)
{
    CharPotentialSlot& slot = m_hero->GetPotentials().at(static_cast<size_t>(index));
    // A slot without an option has nothing to keep, so it can't be locked.
    if (slot.GetOption() == PotentialType::NONE)
        co_return;
    // The lock changes at once, but the row shows it only after the save has finished.
    slot.SetLocked(!slot.IsLocked());
    co_await Player().Host().SaveAsync();
    Refresh();
}

void UIPopupCharPotential::OpenRateInfo()
{
    UIManager::Instance().OpenScreen(PopupId::UIPopupCharPotentialInfo);
}

} // namespace lantern
