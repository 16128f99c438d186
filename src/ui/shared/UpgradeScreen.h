// Base of screens that level something up while a button is held: a hero's weapon or fame, an ifrit, a figure. Derived
// classes define the price, the upgrade and what is shown.
#pragma once

#include "core/GoodsTypes.h"
#include "core/ScreenTypes.h"
#include "player/shared/UpgradeResult.h"
#include "ui/shared/LevelUpFlash.h"
#include "ui/shared/RepeatButton.h"
#include "ui/UIPopupBase.h"

#include <optional>
#include <string>
#include <string_view>

namespace lantern {

enum class TextId : int;

class UpgradeScreen : public UIPopupBase
{
public:
    void Refresh() override;

    void OnCreate() override;

protected:
    struct Config
    {
        GoodsType goods; // that levels cost
        TextId notEnough;
        std::optional<TextId> atMaximum = {}; // none: HighestLevelForNow
        std::string_view held = {};           // path of the text with the amount in stock
        std::string_view button = "ButtonInfo/btnLevelUp";
        std::string_view flash = "Item/Ef";
        PopupId help = PopupId::None;
        bool bRepeatsNotEnough = false; // shows that message even over another one
    };
    explicit UpgradeScreen(const Config& config) : m_config(config) {}

    virtual std::optional<double> GetPrice() const = 0; // of the next level; none after the last one
    virtual UpgradeResult LevelUp() = 0;
    virtual void ShowLevels() = 0;
    virtual void ShowPrice(SceneObject& button, double held, std::optional<double> price);
    virtual void OpenHelp();

    // "16.01% ▶ 16.03%": the current bonus, and that of the next level.
    static std::string FormatStep(double percent, std::optional<double> next);

    void ShowLevelUpEf() const { m_flash->Show(); }
    RepeatButton& GetButton() const { return *m_button; }

private:
    void OnStep();

    const Config m_config;
    RepeatButton* m_button = nullptr;
    LevelUpFlash* m_flash = nullptr;
};

} // namespace lantern
