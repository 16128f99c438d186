// The upgrade buttons of a hero or pet: level up, which repeats while held, breakthrough of the level limit, and
// ascension. They pay, save, and show a message when an upgrade isn't possible. Other buttons open the features of the
// top rarity.
#pragma once

#include "core/ScreenTypes.h"
#include "engine/async/Task.h"
#include "ui/shared/RepeatButton.h"
#include "ui/View.h"

#include <functional>
#include <span>
#include <string_view>

namespace lantern {

class SummonedCard;

// A feature of the top rarity on a screen of its own. The first ascension unlocks it, once the player has reached the
// stage.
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
    void SetUp(std::span<const CardFeature> features, Callbacks callbacks);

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
    std::span<const CardFeature> m_features;
    Callbacks m_callbacks;
    RepeatButton* m_levelUp = nullptr;
};

} // namespace lantern
