// Base of the screens for one hero or pet, found or not: name, stars, the buttons that make it stronger, and the way to
// its neighbours in the list. The two screens add the rest.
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
    struct Kind
    {
        UserPart part; // of the player, that holds the cards
        std::span<const CardFeature> features;
        PopupId levelReset; // opens for the card that is shown
        TextId tooHighToReset;
        // Where the layout has its parts.
        std::string_view growth; // the stars and the flash
        std::string_view names;
        std::string_view buttons;
    };
    explicit CardScreen(const Kind& kind) : m_kind(kind) {}

    void Show(SummonedCard& card);
    virtual void ShowNeighbour(int offset) = 0;
    virtual void ShowAscension(int id) = 0; // of a card
    virtual void OnClickResetLevel();

private:
    const Kind m_kind;
    SummonedCard* m_card = nullptr;
    StarRow m_stars;
    CardUpgrades* m_upgrades = nullptr;
    LevelUpFlash* m_flash = nullptr;
};

} // namespace lantern
