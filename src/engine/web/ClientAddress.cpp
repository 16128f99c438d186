#include "engine/web/ClientAddress.h"

#include <algorithm>
#include <array>
#include <sstream>
#include <stdexcept>

namespace lantern {

namespace {

namespace ip = boost::asio::ip;

constexpr std::string_view TextSignature = "PROXY ";
constexpr std::string_view BinarySignature("\r\n\r\n\0\r\nQUIT\n", 12);
constexpr size_t MaxTextBytes = 107, BinaryHeadBytes = 16, MaxBinaryBytes = 1024;
constexpr size_t Ipv6PrefixBytes = 7;
enum Command : unsigned char
{
    LocalCommand = 0x20,
    ProxyCommand = 0x21
};
enum Family : unsigned char
{
    Ip4 = 0x11,
    Ip6 = 0x21
};

[[noreturn]] void Fail()
{
    throw std::runtime_error("Rejected a connection without a valid PROXY protocol header.");
}

template <class Address>
Address ReadAddress(std::string_view text)
{
    typename Address::bytes_type bytes;
    if (text.size() < bytes.size())
        Fail();
    std::copy_n(text.begin(), bytes.size(), bytes.begin());
    return Address(bytes);
}

// "PROXY TCP4 192.168.1.20 192.168.1.1 51234 7373"
std::optional<ProxyHeader> ParseTextHeader(std::string_view text)
{
    const size_t end = text.find("\r\n");
    if (end == std::string_view::npos && text.size() < MaxTextBytes)
        return std::nullopt;
    if (end == std::string_view::npos)
        Fail();
    std::istringstream words{std::string(text.substr(TextSignature.size(), end - TextSignature.size()))};
    std::string family, client;
    words >> family >> client;
    const size_t size = end + 2;
    if (family == "UNKNOWN")
        return ProxyHeader{size, std::nullopt};
    boost::system::error_code error;
    const ip::address address = ip::make_address(client, error);
    if (error)
        Fail();
    return ProxyHeader{size, address};
}

std::optional<ProxyHeader> ParseBinaryHeader(std::string_view text)
{
    if (text.size() < BinaryHeadBytes)
        return std::nullopt;
    const auto byte = [&](size_t index) { return static_cast<unsigned char>(text[index]); };
    const size_t size = BinaryHeadBytes + (byte(14) << 8 | byte(15));
    if (size > MaxBinaryBytes)
        Fail();
    if (text.size() < size)
        return std::nullopt;
    const std::string_view addresses = text.substr(BinaryHeadBytes, size - BinaryHeadBytes);
    if (byte(12) == LocalCommand)
        return ProxyHeader{size, std::nullopt};
    if (byte(12) == ProxyCommand && byte(13) == Ip4)
        return ProxyHeader{size, ReadAddress<ip::address_v4>(addresses)};
    if (byte(12) == ProxyCommand && byte(13) == Ip6)
        return ProxyHeader{size, ReadAddress<ip::address_v6>(addresses)};
    Fail();
}

} // namespace

std::string GetRateLimitKey(const ip::address& address)
{
    if (address.is_v4())
        return address.to_string();
    const ip::address_v6 number = address.to_v6();
    if (number.is_v4_mapped())
        return ip::make_address_v4(ip::v4_mapped, number).to_string();
    ip::address_v6::bytes_type bytes = number.to_bytes();
    std::fill(bytes.begin() + Ipv6PrefixBytes, bytes.end(), 0);
    return ip::address_v6(bytes).to_string();
}

std::optional<ProxyHeader> ParseProxyHeader(std::string_view text)
{
    const auto mayBegin = [&](std::string_view signature) {
        return text.starts_with(signature.substr(0, text.size()));
    };
    if (mayBegin(BinarySignature))
        return ParseBinaryHeader(text);
    if (mayBegin(TextSignature))
        return ParseTextHeader(text);
    Fail();
}

} // namespace lantern
