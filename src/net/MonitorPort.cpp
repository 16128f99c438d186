#include "net/MonitorPort.h"

#include "engine/documents/StoreError.h"

#include <fmt/format.h>
#include <httplib.h>

namespace lantern {

MonitorPort::MonitorPort(const std::string& at, uint16_t port, std::function<bool()> isWell,
                         std::function<std::string()> write)
    : m_server(std::make_unique<httplib::Server>())
{
    m_server->Get("/health", [=](const httplib::Request&, httplib::Response& answer) {
        const bool well = isWell();
        answer.status = well ? 200 : 503;
        answer.set_content(well ? "well\n" : "not now\n", "text/plain");
    });
    m_server->Get("/metrics", [=](const httplib::Request&, httplib::Response& answer) {
        answer.set_content(write(), "text/plain; version=0.0.4; charset=utf-8");
    });
    const int bound =
        port ? (m_server->bind_to_port(at.c_str(), port) ? port : -1) : m_server->bind_to_any_port(at.c_str());
    if (bound < 0)
        throw StoreError(fmt::format("Monitoring can't be answered at {}:{}; another program may be there.", at, port));
    m_port = static_cast<uint16_t>(bound);
    m_thread = std::jthread([this] { m_server->listen_after_bind(); });
    while (!m_server->is_running()) // nobody can stop it before
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

MonitorPort::~MonitorPort()
{
    m_server->stop();
}

} // namespace lantern
