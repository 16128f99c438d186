// Links come from tables and from other players: only web pages may be opened.
#include "engine/device/Device.h"
#include "engine/device/Log.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

TEST(LinkTest, OpensOnlyPages)
{
    SetLogSink([](const std::string&) {});
    std::string opened;
    SetLinkOpener([&](const std::string& address) { opened = address; });
    for (const char* page : {"https://example.org/a?b=c&d=$(e);f", "HTTP://example.org"}) {
        EXPECT_TRUE(OpenLink(page)) << page;
        EXPECT_EQ(opened, page);
    }
    opened.clear();
    for (const char* other : {"", "example.org", "https://", "file:///etc/passwd", "javascript:alert(1)", "--help",
                              " https://example.org", "https://example.org/\n--help", "ftp://example.org"})
        EXPECT_FALSE(OpenLink(other)) << other;
    EXPECT_EQ(opened, "");
    SetLogSink(nullptr);
}

} // namespace
} // namespace lantern
