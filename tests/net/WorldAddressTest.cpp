#include "engine/documents/WorldAddress.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

constexpr const char* Digits = "0123456789abcdef0123456789abcdef";

TEST(WorldAddressTest, ReadsWhatItWrites)
{
    const WorldAddress addresses[] = {
        {"play.example.org"}, {"192.168.1.20", 9, Digits}, {"fe80::1", 65535, Digits}, {"ann-s_box.local", 443}};
    for (const WorldAddress& address : addresses) {
        EXPECT_TRUE(LooksLikeWorldAddress(address.GetText()));
        EXPECT_EQ(ParseWorldAddress(address.GetText()), address) << address.GetText();
    }
    EXPECT_EQ(ParseWorldAddress("lantern://host").port, WorldAddress::DefaultPort);
    EXPECT_EQ(ParseWorldAddress("lantern://host/0123456789ABCDEF0123456789ABCDEF").fingerprint, Digits);
}

TEST(WorldAddressTest, DistinguishesFoldersFromInvalidAddresses)
{
    for (const char* folder : {"/tmp/world", "world", "../friends: the world", "C:", "a/b:7373"})
        EXPECT_FALSE(LooksLikeWorldAddress(folder)) << folder;
    for (const char* wrong :
         {"https://play.example.org", "192.168.1.20:7373", "play.example.org:7373/0123", "lantern://", "lantern://a:0",
          "lantern://a:70000", "lantern://a:123456", "lantern://a/0123", "lantern://a b", "lantern://a:1/xyz"}) {
        EXPECT_TRUE(LooksLikeWorldAddress(wrong)) << wrong;
        EXPECT_THROW(ParseWorldAddress(wrong), std::runtime_error) << wrong;
    }
}

} // namespace
} // namespace lantern
