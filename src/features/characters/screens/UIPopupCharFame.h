// Fame of a hero: ten levels for each ascension. Each level raises one of five stats.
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
