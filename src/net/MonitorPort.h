// Answers monitoring and load balancers in plain text: /health says whether games may be sent here, /metrics how the
// service fares. For the operators' own network.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <thread>

namespace httplib {
class Server;
}

namespace lantern {

class MonitorPort
{
public:
    // `at` is a network's number, such as "127.0.0.1"; port 0 is any that is free. Both functions are called on threads
    // of this object.
    MonitorPort(const std::string& at, uint16_t port, std::function<bool()> isWell, std::function<std::string()> write);
    ~MonitorPort();

    uint16_t GetPort() const { return m_port; }

private:
    const std::unique_ptr<httplib::Server> m_server;
    uint16_t m_port = 0;
    std::jthread m_thread;
};

} // namespace lantern
