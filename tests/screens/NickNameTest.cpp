// Which names a player may take.
#include "core/TextId.h"
#include "features/social/screens/UIPopupNickName.h"
#include "tables/TableManager.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

TEST(NickNameTest, NamesHaveTwoToTwelvePlainLetters)
{
    Tables().Load(LanguageType::ENG);
    struct Name
    {
        std::string text;
        std::optional<TextId> fault;
    };
    const Name names[] = {
        {"Ember", std::nullopt},
        {"Ää2", std::nullopt},
        {"\xEB\x93\xB1\xEB\xB6\x88", std::nullopt}, // Hangul
        {"x", TextId::NicknameNotAccepted},
        {"TwelveLetter", std::nullopt},
        {"ThirteenChars", TextId::NicknameNotAccepted},
        {"two words", TextId::NicknameNoSpaces},
        {"a.b", TextId::NicknameNotAccepted},
        {"\xF0\x9F\x8F\xAE\xF0\x9F\x8F\xAE", TextId::NicknameNotAccepted}, // two lanterns
        {"ab\xFF", TextId::NicknameNotAccepted},                           // no text at all
        {Tables().GetNickNameList().front(), TextId::NicknameTaken},
    };
    for (const Name& name : names)
        EXPECT_EQ(ValidateNickName(name.text), name.fault) << name.text;
}

} // namespace
} // namespace lantern
