/*
 * Keeps the device's settings in memory, in the preferences and in the parts of the engine that
 * they steer. Init has to run before the stored values count: it reads them into the fields, then
 * settles language and chat region. Generated setters store a value, save it and call Apply, which
 * hands volumes and frame rate to the engine. The language takes its own path, since it changes
 * number formats, date formats and fonts instead.
 */
#include "core/GameOptions.h"

#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "engine/app/Application.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/draw/FontFaces.h"
#include "engine/sound/Mixer.h"

#include <array>

namespace lantern {

namespace {

constexpr const char* LanguageKey = "OptionLanguage";
constexpr const char* TermsKey = "OptionTerms";

struct LanguageInfo
{
    LanguageType language = LanguageType::NONE;
    std::string_view systemCode; // from the device
    std::string_view name;       // in that language
    std::string_view thousandsSeparator;
    std::string_view dateFormat; // of year, month and day
    ChatCountry chat = ChatCountry::ENGLISH;
    // Fallback order of the fonts. Han characters share code points across these languages, so the
    // player's own font has to come first to show the familiar shapes.
    std::array<std::string_view, 5> fonts{"Noto Sans", "Noto Sans TC", "Noto Sans SC", "Noto Sans JP", "Noto Sans KR"};
};

constexpr std::string_view YearFirst = "{0}/{1}/{2}";
// The arguments are year, month and day in this order, so the indexes do the reordering: 20261225
// becomes 25/12/2026.
constexpr std::string_view DayFirst = "{2:02}/{1:02}/{0}";
constexpr std::string_view DayFirstWithPoints = "{2:02}.{1:02}.{0}";

// One row for each language between NONE and MAX. The first row also serves as the fallback of
// FindLanguage, so English has to stay on top.
constexpr std::array<LanguageInfo, ToInt(LanguageType::MAX) - 1> Languages{{
    {LanguageType::ENG, "en", "English", ",", YearFirst},
    {LanguageType::KOR,
     "ko",
     "한국어",
     ",",
     YearFirst,
     ChatCountry::KOREAN,
     {"Noto Sans KR", "Noto Sans", "Noto Sans TC", "Noto Sans SC", "Noto Sans JP"}},
    {LanguageType::JAP,
     "ja",
     "日本語",
     ",",
     YearFirst,
     ChatCountry::JAPANESE,
     {"Noto Sans JP", "Noto Sans", "Noto Sans TC", "Noto Sans SC", "Noto Sans KR"}},
    {LanguageType::CHI,
     "zh-Hant",
     "繁體中文",
     ",",
     YearFirst,
     ChatCountry::CHINESE,
     {"Noto Sans TC", "Noto Sans SC", "Noto Sans", "Noto Sans JP", "Noto Sans KR"}},
    {LanguageType::CHI_SIM,
     "zh-Hans",
     "简体中文",
     ",",
     YearFirst,
     ChatCountry::CHINESE,
     {"Noto Sans SC", "Noto Sans TC", "Noto Sans", "Noto Sans JP", "Noto Sans KR"}},
    {LanguageType::German, "de", "Deutsch", ".", DayFirstWithPoints},
    {LanguageType::French, "fr", "Français", "\u00A0", DayFirst},
    {LanguageType::Italian, "it", "Italiano", ".", DayFirst},
    {LanguageType::Spanish, "es", "Español", ".", DayFirst},
    {LanguageType::Portuguese, "pt", "Português", ".", DayFirst},
    {LanguageType::Russian, "ru", "Русский", "\u00A0", DayFirstWithPoints},
    {LanguageType::Indonesian, "id", "Bahasa Indonesia", ".", DayFirst},
    {LanguageType::Vietnamese, "vi", "Tiếng Việt", ".", DayFirst},
    {LanguageType::Thai, "th", "ไทย", ",", DayFirst},
}};
// Rows left out are filled with defaults at the end of the array, so a missing one shows as NONE
// in the last place.
static_assert(Languages.back().language != LanguageType::NONE, "a language has no row");

// Gives a reference into the constant table, so the views in a row stay valid for the whole run.
// NONE gets the English row.
const LanguageInfo& FindLanguage(LanguageType language)
{
    for (const LanguageInfo& info : Languages)
        if (info.language == language)
            return info;
    return Languages.front();
}

LanguageType FindSystemLanguage()
{
    const std::string code = GetSystemLanguage();
    // A bare "zh" names no script and matches no row; without this case it would end up as
    // English.
    if (code == "zh")
        return LanguageType::CHI;
    for (const LanguageInfo& info : Languages)
        if (info.systemCode == code)
            return info.language;
    return LanguageType::ENG;
}

// Enums are stored as their integer values. Renumbering one would change the meaning of settings
// that are already saved.
template <class T>
T Read(const char* key, T defaultValue)
{
    if constexpr (std::is_enum_v<T>)
        return static_cast<T>(Preferences::Get().Read(key, ToInt(defaultValue)));
    else
        return Preferences::Get().Read(key, defaultValue);
}

template <class T>
void Write(const char* key, T value)
{
    if constexpr (std::is_enum_v<T>)
        Preferences::Get().Write(key, ToInt(value));
    else
        Preferences::Get().Write(key, value);
}

} // namespace

GameOptions& GameOptions::Instance()
{
    static GameOptions options;
    return options;
}

void GameOptions::Init()
{
// Fills the fields directly, not through the setters, so loading neither saves defaults nor
// applies half-loaded settings.
#define OPTION(Type, Name, key, value) m_##Name = Read<Type>(key, value);
    LANTERN_DEVICE_OPTIONS(OPTION)
#undef OPTION
    m_bTerms = Read(TermsKey, 0) == 1;
    m_bSleep = false;
    const LanguageType language = Read(LanguageKey, LanguageType::NONE);
    // SetLanguage also saves, so the system's language decides only while nothing is stored. Later
    // starts keep that result even if the device changes its language.
    SetLanguage(language == LanguageType::NONE ? FindSystemLanguage() : language);
    // Has to follow SetLanguage, because the default region comes from m_eLanguage. This setter
    // also makes the only call of Apply during Init, so the loaded volumes and frame rate take
    // effect here.
    SetChatCountry(m_ChatCountry == ChatCountry::NONE ? FindLanguage(m_eLanguage).chat : m_ChatCountry);
}

// Defines the setters that the header declares from the same list. A new entry there gets its
// field, loading, getter and setter without further code.
#define OPTION(Type, Name, key, ...)                                                                                   \
    void GameOptions::Set##Name(Type value)                                                                            \
    {                                                                                                                  \
        m_##Name = value;                                                                                              \
        Write(key, value);                                                                                             \
        Apply();                                                                                                       \
    }
LANTERN_DEVICE_OPTIONS(OPTION)
#undef OPTION

void GameOptions::SetLanguage(LanguageType language)
{
    m_eLanguage = language;
    Write(LanguageKey, language);
    // The separator and the date format are kept as views by their receivers. That works because
    // both come from literals in the table.
    GameUtil::SetThousandsSeparator(GetThousandsSeparator(language));
    GameUtil::SetDateFormat(FindLanguage(language).dateFormat);
    const auto& fonts = FindLanguage(language).fonts;
    FontFaces::Get().SetFallbackOrder(std::vector<std::string>(fonts.begin(), fonts.end()));
}

void GameOptions::SetTerms(bool bTerms)
{
    m_bTerms = bTerms;
    // Saved as 1 or 0, which Init compares with 1.
    Write(TermsKey, bTerms ? 1 : 0);
}

void GameOptions::SetSleep(bool bSleep)
{
    // Not written to the preferences, so each Init starts awake.
    m_bSleep = bSleep;
    Apply();
}

std::string GameOptions::GetLanguageName(LanguageType language)
{
    return std::string(FindLanguage(language).name);
}

std::string_view GameOptions::GetThousandsSeparator(LanguageType language)
{
    return FindLanguage(language).thousandsSeparator;
}

void GameOptions::Apply() const
{
    Mixer::Get().SetMusicVolume(m_BgmVolume);
    Mixer::Get().SetEffectVolume(m_FxVolume);
    // Both flags are checked together, so leaving the sleep screen returns to 60 only if the
    // battery saver is off.
    Application::Get().SetTargetFrameRate(m_bSleep || m_BatterySaver ? 30 : 60);
}

} // namespace lantern
