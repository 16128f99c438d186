// The buttons that make a hero or pet stronger: held for levels, tapped for a breakthrough of the highest level and for
// ascension. They pay, save and say why something can't be done; the screen around them shows what came of it. Others
// lead to what only the top rarity has.
#pragma once

#include "core/ScreenTypes.h"
#include "engine/async/Task.h"
#include "player/UserParts.h"
#include "ui/shared/HoldButton.h"
#include "ui/View.h"

#include <functional>
#include <span>
#include <string_view>

namespace lantern {

class SummonedCard;

// What heroes or pets of the top rarity have on a screen of its own. It opens with their first ascension.
struct CardFeature
{
    std::string_view button;
    int stage;
    PopupId screen;
};

class CardUpgrades : public View
{
public:
    struct Callbacks
    {
        std::function<void()> upgraded;          // by a level or a breakthrough
        std::function<void(int id)> transcended; // the player may look at another card by now
    };
    // `part` of the player holds the card.
    void SetUp(UserPart part, std::span<const CardFeature> features, Callbacks answers);

    void Show(SummonedCard& card);

    void OnCreate() override;

private:
    void LevelUp();
    void OnClickBreakThrough();
    Task<> BreakThroughAsync();
    Task<> OnClickTranscend();
    void OnClickFeature(const CardFeature* feature);
    void ShowLevelUp() const;
    void ShowBreakThrough() const;
    void ShowFeatures() const;

    SummonedCard* m_card = nullptr;
    UserPart m_ePart = UserPart::NONE;
    std::span<const CardFeature> m_features;
    Callbacks m_answers;
    HoldButton* m_levelUp = nullptr;
};

} // namespace lantern
