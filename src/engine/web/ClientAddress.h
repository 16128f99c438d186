// The address of a client, also behind a load balancer.
#pragma once

#include <boost/asio/ip/address.hpp>
#include <optional>
#include <string>
#include <string_view>

namespace lantern {

// The client's network, by which limits count: an IPv4 address, or the /56 prefix of an IPv6 address, which one
// household may own.
std::string GetRateLimitKey(const boost::asio::ip::address& address);

// The header of the PROXY protocol (version 1 or 2), which a load balancer sends before the client's own data.
struct ProxyHeader
{
    size_t size = 0;                                // in bytes
    std::optional<boost::asio::ip::address> client; // none: a health check by the balancer itself
};
// None while the header is incomplete; throws std::runtime_error when `text` doesn't begin with one.
std::optional<ProxyHeader> ParseProxyHeader(std::string_view text);

} // namespace lantern
