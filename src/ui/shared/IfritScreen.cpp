#include "ui/shared/IfritScreen.h"

#include "core/LogUtil.h"
#include "core/TextId.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/shared/OwnedCard.h"
#include "ui/shared/CostText.h"
#include "ui/shared/ModelSlot.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

namespace lantern {

IfritScreen::IfritScreen(PopupId help)
    : UpgradeScreen({.goods = GoodsType::IFRIT,
                     .notEnough = TextId::NotEnoughIfritStones,
                     .held = "IfritStone/Text",
                     .help = help})
{
}

void IfritScreen::OnCreate()
{
    UpgradeScreen::OnCreate();
    Bind("ButtonInfo/btnBreakThrough", &IfritScreen::OnClickBreakThrough);
}

void IfritScreen::Show(SummonedCard& card, const std::string& model)
{
    m_card = &card;
    ShowModel(Find("Item/Char/Char"), model);
    SetText("Item/TextName", GetText(card.GetId()));
    Refresh();
}

std::optional<double> IfritScreen::GetPrice() const
{
    const Ifrit& ifrit = m_card->GetIfrit();
    return ifrit.GetLevel() < ifrit.GetMaxLevel() ? std::optional(ifrit.GetLevelUpCost()) : std::nullopt;
}

UpgradeResult IfritScreen::LevelUp()
{
    const UpgradeResult result = m_card->LevelUpIfrit();
    if (result == UpgradeResult::Done && m_card->GetIfrit().CanBreakThrough()) { // another button takes its place
        GetButton().Cancel();
        ShowMessage(TextId::HighestLevelForNow);
    }
    return result;
}

void IfritScreen::ShowLevels()
{
    const Ifrit& ifrit = m_card->GetIfrit();
    const bool bHighest = ifrit.GetLevel() >= ifrit.GetMaxLevel();
    SetText("Item/TextLevel", fmt::format("+{}   <color=green>▶   {}</color>", ifrit.GetLevel(),
                                          bHighest ? "-" : fmt::format("+{}", ifrit.GetLevel() + 1)));
    ShowBonuses(bHighest);
    const bool bBreakThrough = ifrit.CanBreakThrough();
    SetShown("ButtonInfo/btnLevelUp", !bBreakThrough);
    SetShown("ButtonInfo/btnBreakThrough", bBreakThrough);
    if (bBreakThrough)
        ShowCost(Find("ButtonInfo/btnBreakThrough"),
                 {.held = static_cast<double>(m_card->GetQuantity()), .needed = ifrit.GetTier()});
}

void IfritScreen::OnClickBreakThrough()
{
    const Ifrit& ifrit = m_card->GetIfrit();
    if (ifrit.GetBreakThrough() >= Ifrit::GetMaxBreakThrough())
        return LogUtil::Log("최대 돌파 넘음");
    if (m_card->GetQuantity() < ifrit.GetTier())
        return ShowMessage(TextId::NotEnough);
    UIManager::Instance().ShowPopupYesNo(GetText(TextId::AskIfritBreakthrough),
                                         [this] { BreakThroughAsync().Forget(); });
}

Task<> IfritScreen::BreakThroughAsync()
{
    if (m_card->BreakThroughIfrit() != UpgradeResult::Done)
        co_return;
    co_await Player().Host().SaveAsync();
    Refresh();
    ShowLevelUpEf();
    SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
}

} // namespace lantern
