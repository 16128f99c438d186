/*
 * Checks the texts that GameUtil builds from dates, times, stats and servers. The tests drive it
 * through global state: the clock, the TZ variable, the language option and the loaded tables. The
 * fixture loads the English tables once for its whole suite, so a test that changes language or
 * zone has to change it back, or later tests would see the wrong texts. The last test needs no
 * fixture, since it reads the raw text rows itself.
 */
#include "tables/GameText.h"

#include "core/GameDate.h"
#include "core/GameOptions.h"
#include "core/GoodsTypes.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "tables/StatNames.h"
#include "tables/TableFileReader.h"
#include "tables/TableManager.h"
#include "tables/TableText.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace lantern;
using namespace std::chrono;

class GameText : public testing::Test
{
protected:
    static void SetUpTestSuite() { Tables().Load(LanguageType::ENG); }
};

TEST_F(GameText, RemainingTimeIsFormatted)
{
    struct Case
    {
        milliseconds now;
        int lastDay;
        const char* text;
    };
    // The time now is added to midnight UTC of 25 December 2026, and the last day counts in full,
    // up to the midnight after it. Minutes are rounded up without carrying into hours: at 23:59:30
    // the remaining 30 s give 1m, and at 23:00:10 the remaining 59 min 50 s give 60m. The last
    // case has 1461 days between the two dates, leap day 2028 included, plus the last day itself.
    const Case cases[] = {{12h, 20261224, "Ended"},
                          {23h + 59min + 30s, 20261225, "1m left"},
                          {23h + 10s, 20261225, "60m left"},
                          {21h + 30min, 20261225, "2h 30m left"},
                          {21h + 30min, 20261226, "1d 02h 30m left"},
                          {0h, 20301225, "1462d 00h 00m left"}};
    for (const Case& time : cases) {
        Clock::Get().SetUtcNow(sys_days(2026y / 12 / 25) + time.now);
        EXPECT_EQ(GameUtil::FormatRemainDate(time.lastDay), time.text);
    }
}

void SetTimeZone(const char* zone)
{
    // The 1 replaces a value that is already set. Without tzset, the C library could go on using
    // the zone it read before.
    setenv("TZ", zone, 1);
    tzset();
}

TEST_F(GameText, ResetTimesUseLocalTimeZone)
{
    // POSIX zones count hours west of Greenwich, so KST-9 means UTC+9 and EST5 means UTC-5. The
    // daily reset at midnight UTC is therefore 9 AM here.
    SetTimeZone("KST-9");
    Clock::Get().SetUtcNow(sys_days(2026y / 12 / 25) + 12h);
    EXPECT_EQ(GameUtil::GetLocalTimeText(), "Resets daily at 9 AM");
    EXPECT_EQ(GameUtil::GetWeeklyResetTimeText(), "Resets Monday at 9 AM");
    SetTimeZone("EST5");
    // Monday 0:00 UTC is still Sunday 19:00 in UTC-5, so the weekday has to be converted along
    // with the hour.
    EXPECT_EQ(GameUtil::GetWeeklyResetTimeText(), "Resets Sunday at 7 PM");
    SetTimeZone("IST-5:30");
    EXPECT_EQ(GameUtil::GetLocalTimeText(), "Resets daily at 5:30 AM");
    // The number holds year, month, day and hour in UTC: 22:00 on 31 December plus 5:30 is 3:30 on
    // 1 January.
    EXPECT_EQ(GameUtil::FormatLocalTime(2026123122), "2027/1/1 AM 3:30"); // a mail's expiry
    SetTimeZone("UTC");
    EXPECT_EQ(GameUtil::GetLocalTimeText(), "Resets daily at 12 AM");
    EXPECT_EQ(GameUtil::FormatLocalTime(2026122512), "2026/12/25 PM 12:00");
}

TEST_F(GameText, DatesAndClockFollowLanguage)
{
    SetTimeZone("EST5");
    const auto setLanguage = [](LanguageType language) {
        GameOptions::Instance().SetLanguage(language);
        Tables().Load(language);
    };
    setLanguage(LanguageType::German);
    EXPECT_EQ(GameUtil::GetLocalTimeText(), "Täglich neu um 19 Uhr");
    // 18:00 UTC minus five hours is 13:00, written with a 24-hour clock and the day first.
    EXPECT_EQ(GameUtil::FormatLocalTime(2027010418), "04.01.2027 13:00");
    EXPECT_EQ(GameUtil::GetClockHour(0), 0);
    setLanguage(LanguageType::French);
    // A date without an hour isn't shifted: it stays 4 January although the zone is behind UTC.
    EXPECT_EQ(GameUtil::FormatDate(20270104), "04/01/2027");
    setLanguage(LanguageType::ENG);
    EXPECT_EQ(GameUtil::FormatDate(20270104), "2027/1/4");
    EXPECT_EQ(GameUtil::GetClockHour(0), 12);
    SetTimeZone("UTC");
}

TEST_F(GameText, StatsAndServersHaveNames)
{
    EXPECT_EQ(GameUtil::GetStatName(BonusStatType::DODGE), "Evasion");
    EXPECT_EQ(GameUtil::GetStatName(BonusStatType::HP_FIGURE), "Figure HP");
    EXPECT_EQ(GameUtil::GetStatName(BonusStatType::HP_RECOVER_BOSSRAID), "Raid HP Recovery");
    EXPECT_EQ(GameUtil::GetStatName(BonusStatType::NONE), "Final Attack");
    EXPECT_EQ(GameUtil::GetCostumeStatName(StatType::DEFENSE), "Costume Defense");
    EXPECT_EQ(GameUtil::GetBonusStatName(StatType::DAMAGE_MITIGATION), "Mitigation");
    // The suffixes TOTEM and SEAL don't appear in the icon names.
    EXPECT_EQ(GameUtil::GetGrowStatIconName(GrowStatType::HP_RECOVER_TOTEM), "Ic_HP_Recover");
    EXPECT_EQ(GameUtil::GetGrowStatIconName(GrowStatType::REDUCTION_RATE_SEAL), "Ic_Reduction_Rate");
    EXPECT_EQ(GameUtil::GetServerName(ServerType::KOR2), "Korea 2");
    EXPECT_EQ(GameUtil::GetServerName(ServerType::NONE), "");
    // The language option stays as it is: stat names follow the loaded tables.
    Tables().Load(LanguageType::Spanish);
    EXPECT_EQ(GameUtil::GetStatName(BonusStatType::HP_FIGURE), "Vida de figura");
    Tables().Load(LanguageType::ENG);
}

TEST(GameTextLines, PassHasSameNameOnItsPageAndInShop)
{
    const auto rows = nlohmann::json::parse(TableFileReader(Paths::Get().assets / "tables").LoadTableText("Text"));
    for (const LanguageType language : EnumMembers<LanguageType>()) {
        TableText texts;
        texts.Load(rows, language);
        // The first element spells out std::pair because the braced ones after it can't give the
        // list its type.
        for (const auto& [page, pass] : {std::pair(TextId::DicePass, PassType::DICE),
                                         {TextId::RoulettePass, PassType::ROULETTE},
                                         {TextId::MissionEventPass, PassType::REPEAT_EVENT},
                                         {TextId::EventDungeonPass, PassType::EVENT_DUNGEON01}})
            EXPECT_EQ(texts.GetText(ToInt(page)), texts.GetText(ToInt(pass))) << EnumName(language);
    }
}
