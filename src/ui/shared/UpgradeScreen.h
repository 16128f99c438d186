// Screens on which one thing of a hero or pet grows for stones, level by level, while a button is held. What they share
// is here: the button with its price, the stones in hand, the flash, and what is said when it can't go on.
#pragma once

#include "core/GoodsTypes.h"
#include "core/ScreenTypes.h"
#include "player/shared/UpgradeResult.h"
#include "ui/shared/HoldButton.h"
#include "ui/shared/LevelUpFlash.h"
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
    void OnClickEsc() override;

    void OnCreate() override;

protected:
    struct Config
    {
        GoodsType goods; // pay for levels
        TextId tooFew;
        std::optional<TextId> atMaximum = {}; // none: the usual words
        std::string_view held = {};           // text that shows how many there are
        std::string_view button = "ButtonInfo/btnLevelUp";
        std::string_view flash = "Item/Ef";
        PopupId help = PopupId::None;
        PopupId owner = PopupId::None; // the screen that this one was opened from
        bool bPatient = true;          // says "too few" only if no other message is shown
    };
    explicit UpgradeScreen(const Config& kind) : m_kind(kind) {}

    virtual std::optional<double> GetPrice() const = 0; // of the next level; none after the last one
    virtual UpgradeResult LevelUp() = 0;
    virtual void ShowLevels() = 0;
    virtual void ShowPrice(SceneObject& button, double held, std::optional<double> price);
    virtual void OpenHelp();

    // "16.01% ▶ 16.03%": what it gives now, and after the next level.
    static std::string FormatStep(double percent, std::optional<double> next);

    void ShowLevelUpEf() const { m_flash->Show(); }
    HoldButton& GetButton() const { return *m_button; }

private:
    void OnStep();

    const Config m_kind;
    HoldButton* m_button = nullptr;
    LevelUpFlash* m_flash = nullptr;
};

} // namespace lantern
