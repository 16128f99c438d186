// The buttons that make a hero or pet stronger: held for levels, tapped for a breakthrough of the highest level and for
// ascension. They pay, save and say why something can't be done; the screen around them shows what came of it.
#pragma once

#include "core/GoodsTypes.h"
#include "engine/async/Task.h"
#include "player/UserParts.h"
#include "ui/pieces/HoldButton.h"
#include "ui/View.h"

#include <functional>

namespace lantern {

class SummonedCard;

class CardUpgrades : public View
{
public:
    struct Answers
    {
        std::function<void()> upgraded; // by a level or a breakthrough
        std::function<void()> transcended;
    };
    // `goods` pay for levels; `part` of the player holds the card.
    void SetUp(GoodsType goods, UserPart part, Answers answers);

    void Show(SummonedCard& card);

    void OnCreate() override;

private:
    void LevelUp();
    void OnClickBreakThrough();
    Task<> BreakThroughAsync();
    Task<> OnClickTranscend();
    void ShowLevelUp() const;
    void ShowBreakThrough() const;

    SummonedCard* m_card = nullptr;
    GoodsType m_eGoods = GoodsType::NONE;
    UserPart m_ePart = UserPart::NONE;
    Answers m_answers;
    HoldButton* m_levelUp = nullptr;
};

} // namespace lantern
