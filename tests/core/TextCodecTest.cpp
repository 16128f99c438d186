/*
 * Checks that TextCodec decodes Base64 text in both alphabets, and that WebRequestUtil makes one
 * line from a failed response.
 */
#include "core/TextCodec.h"

#include "core/WebRequestUtil.h"

#include <gtest/gtest.h>
#include <stdexcept>

using namespace lantern;

TEST(TextCodec, DecodesBothBase64AlphabetsWithOrWithoutPadding)
{
    // Both spellings have the values 62, 63 and 60: 18 bits, of which the first 16 are FB FF and
    // the last two are dropped.
    for (const char* text : {"-_8", "+/8", "-_8="})
        EXPECT_EQ(TextCodec::Decode(text), "\xFB\xFF") << text;
    EXPECT_EQ(TextCodec::Decode(""), "");
    // Five characters leave one over, whose 6 bits can't form a byte.
    EXPECT_THROW(TextCodec::Decode("abcde"), std::invalid_argument);
    EXPECT_THROW(TextCodec::Decode("ab d"), std::invalid_argument);
}

TEST(WebRequestUtil, DescribesFailuresInOneLine)
{
    // An empty error means success, whatever the body says. A host is added to the error and the
    // body ignored; without a host the body follows, or just a full stop.
    const std::pair<WebResponse, const char*> cases[] = {
        {{.body = "fine"}, ""},
        {{.error = "Cannot connect to destination host", .body = "x", .host = "a.org"},
         "Cannot connect to destination host: a.org"},
        {{.error = "HTTP status 404"}, "HTTP status 404."},
        {{.error = "HTTP status 404", .body = "Not here."}, "HTTP status 404: Not here."}};
    for (const auto& [response, text] : cases)
        EXPECT_EQ(WebRequestUtil::GetRequestError(response), text);
}
