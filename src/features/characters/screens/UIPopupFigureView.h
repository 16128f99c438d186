// One figure: its bonuses, and the button to level it up.
#pragma once

#include "ui/shared/UpgradeScreen.h"

namespace lantern {

class OwnedFigure;
class UIPopupFigureItem;

class UIPopupFigureView : public UpgradeScreen
{
public:
    UIPopupFigureView();

    void OnCreate() override;
    void Reset(OwnedFigure& figure);
    void Reset(); // the first one

    void OnClickEsc() override;

protected:
    std::optional<double> GetPrice() const override;
    UpgradeResult LevelUp() override;
    void ShowLevels() override;
    void ShowPrice(SceneObject& button, double held, std::optional<double> price) override;

private:
    void ShowNeighbour(int offset);

    OwnedFigure* m_figure = nullptr;
    UIPopupFigureItem* m_card = nullptr;
};

} // namespace lantern
