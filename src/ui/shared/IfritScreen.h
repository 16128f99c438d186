// Base of the upgrade screens for ifrits, the lamp spirits of top-rarity heroes and pets. Stones raise an ifrit's
// level; copies of the hero's or pet's card raise its level limit.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/UpgradeScreen.h"

namespace lantern {

class SummonedCard;

class IfritScreen : public UpgradeScreen
{
public:
    void OnCreate() override;

protected:
    explicit IfritScreen(PopupId help);

    void Show(SummonedCard& card, const std::string& model);

    std::optional<double> GetPrice() const override;
    UpgradeResult LevelUp() override;
    void ShowLevels() override;
    virtual void ShowBonuses(bool bHighest) = 0;

private:
    void OnClickBreakThrough();
    Task<> BreakThroughAsync();

    SummonedCard* m_card = nullptr;
};

} // namespace lantern
