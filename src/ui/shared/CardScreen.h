// Base of the detail screens of a hero or pet, owned or not: name, stars, upgrade buttons, and arrows to the previous
// and the next one.
#pragma once

#include "ui/shared/CardUpgrades.h"
#include "ui/shared/LevelUpFlash.h"
#include "ui/shared/StarRow.h"
#include "ui/UIPopupBase.h"

namespace lantern {

enum class TextId : int;

class CardScreen : public UIPopupBase
{
public:
    void Refresh() override;

    void OnCreate() override;

protected:
    struct Config
    {
        std::span<const CardFeature> features;
        PopupId levelReset; // the dialog that asks
        TextId tooHighToReset;
        // Paths in the layout.
        std::string_view stars; // with the flash
        std::string_view names;
        std::string_view buttons;
    };
    explicit CardScreen(const Config& config) : m_config(config) {}

    void Show(SummonedCard& card);
    virtual void ShowNeighbour(int offset) = 0;
    virtual void ShowAscension(int id) = 0; // of a card
    virtual void OnClickResetLevel();

private:
    const Config m_config;
    SummonedCard* m_card = nullptr;
    StarRow m_stars;
    CardUpgrades* m_upgrades = nullptr;
    LevelUpFlash* m_flash = nullptr;
};

} // namespace lantern
