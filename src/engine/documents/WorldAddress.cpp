#include "engine/documents/WorldAddress.h"

#include "engine/device/Crypto.h"

#include <fmt/format.h>
#include <regex>
#include <stdexcept>

namespace lantern {

namespace {

constexpr std::string_view Scheme = "lantern://";
constexpr size_t FingerprintBytes = 16; // enough against forged certificates

} // namespace

std::string WorldAddress::GetText() const
{
    const bool isIPv6 = host.find(':') != std::string::npos;
    return fmt::format("{}{}{}{}:{}{}{}", Scheme, isIPv6 ? "[" : "", host, isIPv6 ? "]" : "", port,
                       fingerprint.empty() ? "" : "/", fingerprint);
}

bool LooksLikeWorldAddress(std::string_view text)
{
    // Also without the scheme: "192.168.1.20:7373", "play.example.org:7373/0123...".
    static const std::regex schemeless(R"([\w.-]+:\d+(/[0-9a-fA-F]*)?)");
    return text.find("://") != std::string_view::npos || std::regex_match(text.begin(), text.end(), schemeless);
}

WorldAddress ParseWorldAddress(std::string_view text)
{
    static const std::regex format(
        R"(lantern://(?:\[([0-9a-fA-F:.]+)\]|([A-Za-z0-9._-]+))(?::(\d{1,5}))?(?:/([0-9a-fA-F]*))?)");
    std::cmatch parts;
    const auto fail = [&](const char* what) {
        return std::runtime_error(
            fmt::format("\"{}\" {}. A world's address looks like {}192.168.1.20:{}/0123456789abcdef0123456789abcdef.",
                        text, what, Scheme, WorldAddress::DefaultPort));
    };
    if (!text.starts_with(Scheme))
        throw fail("isn't a world's address");
    if (!std::regex_match(text.data(), text.data() + text.size(), parts, format))
        throw fail("isn't a valid address");
    const int port = parts[3].matched ? std::stoi(parts[3]) : WorldAddress::DefaultPort;
    if (port < 1 || port > 0xffff)
        throw fail("has an invalid port");
    WorldAddress address{parts[1].matched ? parts[1] : parts[2], static_cast<uint16_t>(port), parts[4]};
    for (char& digit : address.fingerprint)
        digit = static_cast<char>(std::tolower(static_cast<unsigned char>(digit)));
    if (!address.fingerprint.empty() && address.fingerprint.size() != 2 * FingerprintBytes)
        throw fail("is incomplete: its fingerprint has 32 digits");
    return address;
}

std::string MakeFingerprint(std::string_view certificate)
{
    return ToHex(Sha256(certificate)).substr(0, 2 * FingerprintBytes);
}

} // namespace lantern
