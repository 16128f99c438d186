// Toggle for automatic repetition: while it is on, matches of one kind follow each other. The setting is kept on the
// device.
//
//     m_auto = &Find("btnAuto").AddComponent<AutoButton>();
//     m_auto->Reset(AutoOptions::Tower);
#pragma once

#include "core/GameOptions.h"
#include "ui/View.h"

namespace lantern {

struct AutoOption
{
    bool (GameOptions::*get)() const;
    void (GameOptions::*set)(bool);

    bool IsOn() const { return (GameOptions::Instance().*get)(); }
    void Set(bool bOn) const { (GameOptions::Instance().*set)(bOn); }
};

namespace AutoOptions {
inline constexpr AutoOption Arena{&GameOptions::GetArenaAuto, &GameOptions::SetArenaAuto};
inline constexpr AutoOption ArenaGlobal{&GameOptions::GetArenaGlobalAuto, &GameOptions::SetArenaGlobalAuto};
inline constexpr AutoOption Tower{&GameOptions::GetTowerAuto, &GameOptions::SetTowerAuto};
inline constexpr AutoOption TowerChar{&GameOptions::GetTowerCharAuto, &GameOptions::SetTowerCharAuto};
inline constexpr AutoOption Adventure{&GameOptions::GetAdventureAuto, &GameOptions::SetAdventureAuto};
inline constexpr AutoOption EventDungeon{&GameOptions::GetEventDungeonAuto, &GameOptions::SetEventDungeonAuto};
inline constexpr AutoOption BossRaid{&GameOptions::GetBossRaidAuto, &GameOptions::SetBossRaidAuto};
} // namespace AutoOptions

class AutoButton : public View
{
public:
    void OnCreate() override;
    void Reset(const AutoOption& option);

private:
    void Show() const;

    const AutoOption* m_option = nullptr;
};

} // namespace lantern
