/*
 * Lets the player choose a stage with a slider or by typing, travel there, and collect crystals
 * for reaching a target stage. Both inputs end in m_nStage, the exact number, while the slider
 * only holds its share of the best stage. OnClickMove writes the choice to the profile. The reward
 * is separate: Refresh draws it from StageDropProgress, and OnClickReceive moves that on by one
 * step and pays out.
 */
#include "features/lobby/screens/UIPopupStageDrop.h"

#include "battle/BattleModeManager.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/StageDropProgress.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace lantern {

LANTERN_SCREEN(UIPopupStageDrop);

namespace {

std::int64_t GetBest()
{
    return Player().Profile().GetStageBest();
}

// Numbers that are too long become the largest one.
std::int64_t ReadStage(const std::string& text)
{
    std::int64_t stage = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), stage);
    // Text that doesn't start with a number leaves the stage at 0, and "12a" gives 12. For a
    // number out of range the parser also leaves 0, so the error code has to be checked.
    return result.ec == std::errc::result_out_of_range ? std::numeric_limits<std::int64_t>::max() : stage;
}

} // namespace

void UIPopupStageDrop::OnCreate()
{
    // The widgets are looked up once here; SetStage and Refresh rely on these pointers.
    m_slider = &Find<Slider>("StageBar/Slider");
    m_input = &Find<InputField>("InputField");
    m_slider->SetOnChange([this](float value) { OnChangeSlider(value); });
    m_input->SetOnEndEdit([this](const std::string& text) { OnEndEditStage(text); });
    m_reward = &Find("StageReward/Reward").GetOrAddComponent<UIGoodsItem>();
    Bind("Btn", &UIPopupStageDrop::OnClickMove);
    Bind("StageReward/btnReceive", &UIPopupStageDrop::OnClickReceive);
}

void UIPopupStageDrop::Reset()
{
    SetStage(Player().Profile().GetStage());
    Refresh();
}

void UIPopupStageDrop::Refresh()
{
    const StageDropProgress& drop = Player().StageDrop();
    const std::int64_t best = GetBest();
    SetText("StageBar/Best", std::to_string(best));
    SetText("StageReward/TextName", GameUtil::Format(GetText(TextId::ReachStage), drop.GetTarget()));
    SetText("StageReward/Bar/Text", fmt::format("{}/{}", best, drop.GetTarget()));
    // Both sides are converted first, as whole numbers would divide to 0 until the target is
    // reached. 50 of 100 fills half.
    Find<Image>("StageReward/Bar/ImgGauge").SetFill(static_cast<float>(best) / static_cast<float>(drop.GetTarget()));
    m_reward->Reset({GoodsType::CRYSTAL, drop.GetDropAmount()});
    SetShown("StageReward/textProgress", !drop.IsRewardReady());
    SetShown("StageReward/btnReceive", drop.IsRewardReady());
    Player().Host().RefreshDots();
}

// --- selecting a stage ---

// The slider's handler sets a rounded stage, so the exact one is set afterwards.
void UIPopupStageDrop::SetStage(std::int64_t stage)
{
    // A float holds whole numbers exactly only up to 16,777,216, so a high stage may not survive
    // the way through the slider and back.
    m_slider->SetValue(static_cast<float>(stage) / static_cast<float>(GetBest()));
    m_nStage = stage;
    SetText("InputField/Placeholder", std::to_string(m_nStage));
}

void UIPopupStageDrop::OnChangeSlider(float value)
{
    const std::int64_t best = GetBest();
    // The right end gives the best stage itself, without rounding. Elsewhere the product is cut to
    // a whole number of at least 1: with a best stage of 250, 0.5 selects 125 and 0 selects 1.
    m_nStage =
        value >= 1 ? best : std::max<std::int64_t>(1, static_cast<std::int64_t>(value * static_cast<float>(best)));
    SetText("InputField/Placeholder", std::to_string(m_nStage));
}

void UIPopupStageDrop::OnEndEditStage(const std::string& text)
{
    // Leaving the field empty keeps the current selection.
    if (text.empty())
        return;
    // The field is emptied so that its placeholder, which shows the selected stage, becomes
    // visible.
    m_input->SetText("");
    // With a best stage of 250, typing 500 selects 250. Text without a number selects 0, which
    // OnClickMove refuses.
    SetStage(std::min(ReadStage(text), GetBest()));
}

// --- travelling ---

void UIPopupStageDrop::OnClickMove()
{
    BattleModeManager& battle = BattleModeManager::Get();
    // Travelling is possible only from the lobby's own battle; in other modes a message appears
    // and the popup stays open.
    if (battle.GetBattleType() != BattleType::LOBBY)
        return ShowMessage(TextId::CannotTravelNow);
    if (m_nStage <= 0)
        return;
    // If the player is already on this stage, the popup just closes and the battle isn't
    // restarted.
    if (m_nStage != Player().Profile().GetStage()) {
        Player().Profile().SetStage(m_nStage);
        battle.ReturnToLobby();
    }
    OnClickEsc();
}

Task<> UIPopupStageDrop::OnClickReceive()
{
    StageDropProgress& drop = Player().StageDrop();
    if (!drop.IsRewardReady())
        co_return;
    // The amount is read before the index moves on, so that it belongs to the step being claimed.
    RewardList rewards{{GoodsType::CRYSTAL, drop.GetDropAmount()}};
    // Advanced before the wait, so that a second tap meanwhile is checked against the next step
    // and can't claim this one again.
    drop.SetIndex(drop.GetIndex() + 1);
    co_await Player().Host().ApplyRewardsAsync(std::move(rewards), RewardAddType::USER_STAGE_REWARD);
    // Shows the next target, whose reward may be ready at once if the best stage is already beyond
    // it.
    Refresh();
}

} // namespace lantern
