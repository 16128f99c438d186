/*
 * Checks how GameUtil turns numbers into text, finds the tier of a rating, and how GameConstants
 * places the camera for a screen. The text depends on the language in the shared GameOptions, so a
 * test that changes it has to set it back.
 */
#include "core/GameNumber.h"

#include "core/constants/Camera.h"
#include "core/GameOptions.h"

#include <gtest/gtest.h>
#include <limits>

using namespace lantern;

TEST(GameNumber, BigNumbersAreCutToThreeDigits)
{
    constexpr double Infinity = std::numeric_limits<double>::infinity();
    // Each letter stands for three more digits: A for 1e3, Z for 1e78, then AA for 1e81. Digits
    // are cut, not rounded, so 99,999 stays 99.9A and doesn't become 100A. Both infinities give
    // one fixed text, while other negative numbers give 0.
    const std::pair<double, const char*> cases[] = {
        {0, "0"},          {-5, "0"},          {0.005, "0"},        {999, "999"},        {1000, "1.00A"},
        {1050, "1.05A"},   {12'345, "12.3A"},  {99'999, "99.9A"},   {1e5, "100A"},       {1'234'567'890, "1.23C"},
        {5.5e78, "5.50Z"}, {5.5e81, "5.50AA"}, {Infinity, "179AZ"}, {-Infinity, "179AZ"}};
    for (const auto& [number, text] : cases)
        EXPECT_EQ(GameUtil::FormatBigNumber(number), text) << number;
}

TEST(GameNumber, ThousandsAreGrouped)
{
    EXPECT_EQ(GameUtil::FormatThousands(0), "0");
    EXPECT_EQ(GameUtil::FormatThousands(1234567), "1,234,567");
    EXPECT_EQ(GameUtil::FormatThousands(std::int64_t(-123456)), "-123,456");
    // This is above the largest 64-bit integer, about 9.2e18, so the number can't be converted to
    // one on the way.
    EXPECT_EQ(GameUtil::FormatThousands(1e21), "1,000,000,000,000,000,000,000");
    // A fraction below one gives empty text, unlike a real 0.
    EXPECT_EQ(GameUtil::FormatThousands(0.3), "");
}

TEST(GameNumber, DecimalsHaveNoRoundingErrors)
{
    // Neither number has an exact binary form; 0.1f is really about 0.1000000015. The text has to
    // be the short one that a person would write.
    EXPECT_EQ(GameUtil::FormatDecimals(110.005), "110.005");
    EXPECT_EQ(GameUtil::FormatDecimals(0.1f), "0.1");
}

TEST(GameNumber, SeparatorsDependOnLanguage)
{
    GameOptions::Instance().SetLanguage(LanguageType::German); // there 110.005 is more than a hundred thousand
    EXPECT_EQ(GameUtil::Format("+{0}%", 110.005), "+110,005%");
    EXPECT_EQ(GameUtil::FormatDecimals(12, 2), "12,00");
    EXPECT_EQ(GameUtil::FormatBigNumber(12'345), "12,3A");
    EXPECT_EQ(GameUtil::FormatThousands(-1234567), "-1.234.567");
    GameOptions::Instance().SetLanguage(LanguageType::French);
    // The escape takes exactly four hexadecimal digits, 00A0, a no-break space; the three zeros
    // after it are text.
    EXPECT_EQ(GameUtil::FormatThousands(10000), "10\u00A0000");
    // Later tests expect the English separators.
    GameOptions::Instance().SetLanguage(LanguageType::ENG);
}

TEST(GameNumber, OnlyPlaceholdersAreReplaced)
{
    EXPECT_EQ(GameUtil::Format("{1} {0} {1}", 5.0, "a"), "a 5 a");
    // Inserted text isn't searched again: the {1} that replaces {0} stays, although there is an
    // argument "b". Unknown and unfinished placeholders stay as well.
    EXPECT_EQ(GameUtil::Format("{0} {9} {x} {", "{1}", "b"), "{1} {9} {x} {");
}

TEST(GameNumber, TiersDependOnRating)
{
    // A lower limit belongs to the higher tier, as 99 and 100 show. Negative ratings have tier 0,
    // and 20 is the last tier.
    const std::pair<double, int> cases[] = {{-1, 0}, {0, 1}, {99, 1}, {100, 2}, {9999, 19}, {10000, 20}, {1e9, 20}};
    for (const auto& [rating, tier] : cases)
        EXPECT_EQ(GameUtil::GetTierIndex(rating), tier) << rating;
}

TEST(GameConstants, TallScreensRaiseCamera)
{
    GameConstants::SetupCameraPositions(1080, 2400);
    EXPECT_FLOAT_EQ(GameConstants::CameraOffset.y, 15.35f);
    // The height returns to 14 after the tall screen, so each setup starts from fixed values and
    // doesn't add to the previous result.
    GameConstants::SetupCameraPositions(1920, 1080);
    EXPECT_FLOAT_EQ(GameConstants::CameraOffset.y, 14);
    GameConstants::SetupCameraPositions(1080, 1920);
    EXPECT_FLOAT_EQ(GameConstants::CameraOffsetTilted.y, 11.5f);
}
