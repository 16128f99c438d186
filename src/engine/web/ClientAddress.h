// Who calls a server, and what a balancer says of him that stands between them.
#pragma once

#include <boost/asio/ip/address.hpp>
#include <optional>
#include <string>
#include <string_view>

namespace lantern {

// By which limits count: an IPv4 address, or the first 56 bits of an IPv6 address, which one household may own.
std::string GetNetworkKey(const boost::asio::ip::address& address);

// What a balancer that speaks the PROXY protocol, of either version, says before the caller's own first words.
struct ProxyHeader
{
    size_t size = 0;                                // of the text
    std::optional<boost::asio::ip::address> caller; // none: the balancer calls for itself, to see whether all is well
};
// None when more has to come; throws std::runtime_error when this is no introduction.
std::optional<ProxyHeader> ParseProxyHeader(std::string_view text);

} // namespace lantern
