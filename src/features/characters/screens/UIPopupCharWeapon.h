// The four stats of a hero's weapon. Their maximum level is the number of the hero's ascensions.
#pragma once

#include "core/StatTypes.h"
#include "ui/shared/UpgradeScreen.h"

namespace lantern {

class OwnedCharacter;

class UIPopupCharWeapon : public UpgradeScreen
{
public:
    UIPopupCharWeapon();

    void Reset();

    void OnCreate() override;

protected:
    std::optional<double> GetPrice() const override;
    UpgradeResult LevelUp() override;
    void ShowLevels() override;

private:
    void Select(WeaponStatType type);

    OwnedCharacter* m_hero = nullptr;
    WeaponStatType m_eCharWeaponType = WeaponStatType::DAMAGE_UP; // selected for upgrades
};

} // namespace lantern
