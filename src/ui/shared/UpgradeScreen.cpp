/*
 * Runs an upgrade button that repeats while it is held. Each step lets the derived class level up,
 * then either explains why it couldn't or refreshes price and levels and plays the effects.
 * OnCreate has to run first, since it sets the button and flash pointers that the other methods
 * use.
 */
#include "ui/shared/UpgradeScreen.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <cmath>

namespace lantern {

void UpgradeScreen::OnCreate()
{
    m_button = &Find(m_config.button).AddComponent<RepeatButton>();
    m_button->SetStep({.delay = 0.3}, [this] { OnStep(); });
    m_flash = &Find(m_config.flash).AddComponent<LevelUpFlash>();
    Bind("btnDesc", &UpgradeScreen::OpenHelp);
}

void UpgradeScreen::Refresh()
{
    ShowPrice(Find(m_config.button), Player().Profile().GetGoods(m_config.goods), GetPrice());
    ShowLevels();
}

void UpgradeScreen::ShowPrice(SceneObject& button, double held, std::optional<double> price)
{
    SetText(m_config.held, GameUtil::FormatThousands(static_cast<std::int64_t>(std::llround(held))));
    FindWidget<Text>(button, "TextLevelUpValue").SetText(price ? GameUtil::FormatThousands(*price) : "-");
    // Without a price there is no next level, so the button is dimmed whatever is held. Holding
    // exactly the price is enough.
    FindChild(button, "Dimmed").SetActive(!price || held < *price);
}

// With more decimals when both values would read the same.
std::string UpgradeScreen::FormatStep(double percent, std::optional<double> next)
{
    constexpr int MaxDecimals = 4;
    int decimals = 2;
    const auto format = [&decimals](double value) { return GameUtil::FormatDecimals(value, decimals) + "%"; };
    // The lambda refers to decimals, so raising it changes the next comparison: 16.012 and 16.014
    // look alike with two decimals and differ with three. Equal values stop at four.
    while (next && decimals < MaxDecimals && format(percent) == format(*next))
        ++decimals;
    return fmt::format("{} <color=green>▶ {}</color>", format(percent), next ? format(*next) : "-");
}

void UpgradeScreen::OnStep()
{
    const UpgradeResult result = LevelUp();
    // A held button can fail many times in a row, so the shortage message doesn't replace one that
    // is showing unless bRepeatsNotEnough is set.
    if (result == UpgradeResult::AtMaximum)
        ShowMessage(m_config.atMaximum.value_or(TextId::HighestLevelForNow));
    else if (result == UpgradeResult::NotEnough &&
             (m_config.bRepeatsNotEnough || !UIManager::Instance().GetMessageSystemActive()))
        ShowMessage(m_config.notEnough);
    if (result != UpgradeResult::Done)
        return;
    // Created before Refresh, so that its scope spans the change of the values.
    const ScopedChangePop pop(GetObject());
    Refresh();
    ShowLevelUpEf();
    SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
}

void UpgradeScreen::OpenHelp()
{
    UIManager::Instance().OpenScreen(m_config.help);
}

} // namespace lantern
