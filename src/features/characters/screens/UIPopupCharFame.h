// A hero's fame: ten levels for each ascension, each of which raises another stat.
#pragma once

#include "ui/shared/UpgradeScreen.h"

namespace lantern {

class OwnedCharacter;

class UIPopupCharFame : public UpgradeScreen
{
public:
    UIPopupCharFame();

    void Reset();

protected:
    std::optional<double> GetPrice() const override;
    UpgradeResult LevelUp() override;
    void ShowLevels() override;
    void OpenHelp() override;

private:
    void ShowNextStepEffect() const;

    OwnedCharacter* m_hero = nullptr;
};

} // namespace lantern
