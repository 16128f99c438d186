// Settings of the player on this device: volume, display, language, and automatic repeats of battles. Each setter saves
// its value and applies it.
#pragma once

#include "core/AppTypes.h"
#include "core/FeatureTypes.h"
#include "core/PlayerSettings.h"

#include <string>
#include <string_view>

namespace lantern {

// Type, name, key in the preferences, default value.
#define LANTERN_DEVICE_OPTIONS(OPTION)                                                                                 \
    OPTION(float, BgmVolume, "OptionBGM", 0.7f)                                                                        \
    OPTION(float, FxVolume, "OptionFX", 1.0f)                                                                          \
    OPTION(float, Shake, "OptionShake", 0.7f)                                                                          \
    OPTION(float, CameraZoom, "OptionCameraZoom", 0.7f)                                                                \
    OPTION(bool, Notification, "OptionNoti", true)                                                                     \
    OPTION(bool, ShowDamage, "OptionDamage", true)                                                                     \
    OPTION(bool, ShowBuff, "OptionBuff", false)                                                                        \
    OPTION(bool, BatterySaver, "OptionBattery", false)                                                                 \
    OPTION(ChatCountry, ChatCountry, "OptionChatCountry", ChatCountry::NONE)

// Those that spend goods by themselves, or more at once. Each player has their own, see PlayerSettings.
// BuyCountOption: the dialog for dungeon tickets starts at the maximum.
// ...PlayAll: one tap rolls repeatedly, not once.
#define LANTERN_PLAYER_OPTIONS(OPTION)                                                                                 \
    OPTION(bool, BuyCountOption, "OptionBuyCount", false)                                                              \
    OPTION(bool, EventPlayAll, "OptionEventPlayAll", false)                                                            \
    OPTION(bool, RoulettePlayAll, "OptionRoulettePlayAll", false)                                                      \
    OPTION(bool, BossRaidPlayAll, "OptionBossRaidPlayAll", false)                                                      \
    OPTION(bool, ArenaAuto, "OptionArenaAuto", false)                                                                  \
    OPTION(bool, ArenaGlobalAuto, "OptionArenaGlobalAuto", false)                                                      \
    OPTION(bool, TowerAuto, "OptionTowerAuto", false)                                                                  \
    OPTION(bool, TowerCharAuto, "OptionTowerCharAuto", false)                                                          \
    OPTION(bool, AdventureAuto, "OptionAdventureAuto", false)                                                          \
    OPTION(bool, EventDungeonAuto, "OptionEventDungeonAuto", true)                                                     \
    OPTION(bool, BossRaidAuto, "OptionBossRaidAuto", false)

class GameOptions
{
public:
    static GameOptions& Instance();

    // Loads the settings of the device. By default, language and chat region follow its system.
    void Init();

#define OPTION(Type, Name, ...)                                                                                        \
    Type Get##Name() const { return m_##Name; }                                                                        \
    void Set##Name(Type value);
    LANTERN_DEVICE_OPTIONS(OPTION)
#undef OPTION

#define OPTION(Type, Name, key, byDefault)                                                                             \
    Type Get##Name() const { return PlayerSettings::Get().Read(key, byDefault); }                                      \
    void Set##Name(Type value) { PlayerSettings::Get().Write(key, value); }
    LANTERN_PLAYER_OPTIONS(OPTION)
#undef OPTION

    LanguageType GetLanguage() const { return m_eLanguage; }
    void SetLanguage(LanguageType language);  // texts change when the tables are loaded again
    bool IsTerms() const { return m_bTerms; } // the terms have been accepted
    void SetTerms(bool bTerms);
    bool IsSleep() const { return m_bSleep; } // the sleep screen is showing; not saved
    void SetSleep(bool bSleep);

    static std::string GetLanguageName(LanguageType language); // in that language
    static std::string_view GetThousandsSeparator(LanguageType language);

private:
    void Apply() const;

#define OPTION(Type, Name, key, value) Type m_##Name = value;
    LANTERN_DEVICE_OPTIONS(OPTION)
#undef OPTION
    LanguageType m_eLanguage = LanguageType::NONE;
    bool m_bTerms = false;
    bool m_bSleep = false;
};

} // namespace lantern
