// A port on which a test's server can restart. It is no ephemeral port, and concurrent tests search different ranges,
// so it stays free while the server is down.
#pragma once

#include <cstdint>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace lantern {

inline uint16_t FindFreePort()
{
    static int tried = 4 * getpid();
    while (true) {
        const auto port = static_cast<uint16_t>(10'000 + tried++ % 22'000);
        const sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_ANY)}};
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        const bool isFree = bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) == 0;
        close(socket);
        if (isFree)
            return port;
    }
}

} // namespace lantern
