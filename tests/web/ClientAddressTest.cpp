#include "engine/web/ClientAddress.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

std::string ReadRateLimitKey(const std::string& text)
{
    const auto header = ParseProxyHeader(text + "and what the client says");
    EXPECT_TRUE(header);
    EXPECT_EQ(header->size, text.size());
    return header->client ? GetRateLimitKey(*header->client) : "";
}

TEST(ClientAddressTest, ParsesBothVersionsOfProxyHeader)
{
    const std::string numbers("\r\n\r\n\0\r\nQUIT\n", 12);
    const std::string four("\x21\x11\0\x0c\xc0\xa8\x01\x14\x0a\0\0\x01\xc8\x22\x1c\xcd", 16);
    const std::string six = std::string("\x21\x21\0\x24", 4) + "\x20\x01\x0d\xb8" + std::string(32, '\0');
    EXPECT_EQ(ReadRateLimitKey("PROXY TCP4 192.168.1.20 10.0.0.1 51234 7373\r\n"), "192.168.1.20");
    EXPECT_EQ(ReadRateLimitKey("PROXY TCP6 2001:db8::7 ::1 51234 7373\r\n"), "2001:db8::");
    EXPECT_EQ(ReadRateLimitKey("PROXY UNKNOWN\r\n"), "");
    EXPECT_EQ(ReadRateLimitKey(numbers + four), "192.168.1.20");
    EXPECT_EQ(ReadRateLimitKey(numbers + six), "2001:db8::");
    EXPECT_EQ(ReadRateLimitKey(numbers + std::string("\x20\0\0\0", 4)), "") << "a health check by the load balancer";

    for (const std::string& whole : {numbers + four, std::string("PROXY TCP4 1.2.3.4 10.0.0.1 1 2\r\n")})
        for (size_t size = 0; size < whole.size(); ++size)
            EXPECT_FALSE(ParseProxyHeader(whole.substr(0, size))) << size;
    for (const std::string& wrong :
         {std::string("\x16\x03\x01"), std::string("GET / HTTP/1.1\r\n"), std::string("PROXY TCP4 x y 1 2\r\n"),
          "PROXY " + std::string(200, 'x'), numbers + std::string("\x21\x11\0\0", 4), numbers + "\x21\x11\xff\xff",
          numbers + std::string("\x31\x11\0\0", 4)})
        EXPECT_THROW(ParseProxyHeader(wrong), std::runtime_error);
}

TEST(ClientAddressTest, AddressesOfOneIpv6PrefixShareKey)
{
    const auto name = [](const char* address) { return GetRateLimitKey(boost::asio::ip::make_address(address)); };
    EXPECT_EQ(name("2001:db8:0:7::1"), name("2001:db8:0:7:a:b:c:d"));
    EXPECT_EQ(name("2001:db8:0:7::1"), name("2001:db8:0:ff::1"));
    EXPECT_NE(name("2001:db8:0:7::1"), name("2001:db8:0:107::1"));
    EXPECT_EQ(name("::ffff:192.168.1.20"), name("192.168.1.20"));
    EXPECT_NE(name("192.168.1.20"), name("192.168.1.21"));
}

} // namespace
} // namespace lantern
