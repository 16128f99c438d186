#include "net/WorldHost.h"

#include "engine/device/FileLock.h"
#include "engine/device/Paths.h"
#include "engine/web/WebServer.h"
#include "net/Certificates.h"
#include "net/LegacyClients.h"
#include "net/WorldService.h"

#include <atomic>
#include <boost/asio/error.hpp>
#include <boost/system/system_error.hpp>
#include <fmt/format.h>
#include <optional>
#include <thread>

namespace lantern {

namespace {

constexpr std::chrono::seconds ShutdownTimeout{3};

// I/O threads for all connections. The calls run on the threads of WorldWorkers.
int CountIoThreads()
{
    return static_cast<int>(std::max(2u, std::thread::hardware_concurrency() / 2));
}

std::string Read(const std::filesystem::path& file)
{
    if (auto text = ReadFile(file))
        return std::move(*text);
    throw StoreError(fmt::format("{} can't be read.", file.string()));
}

CertificatePair ReadPair(const std::filesystem::path& certificate, const std::filesystem::path& key)
{
    const CertificatePair pair{Read(certificate), Read(key)};
    if (!KeyMatchesCertificate(pair))
        throw StoreError(
            fmt::format("The key {} doesn't match the certificate {}.", key.string(), certificate.string()));
    return pair;
}

// Why the service can't listen at this port; `option` is the command-line option that sets it.
StoreError DescribeListenError(const boost::system::system_error& error, const std::string& address, uint16_t port,
                               const char* option)
{
    if (error.code() == boost::asio::error::address_in_use)
        return StoreError(fmt::format("Port {} is already in use; choose another one with {}.", port, option));
    if (error.code() == boost::asio::error::access_denied)
        return StoreError(
            fmt::format("No permission to listen on port {}; choose one above 1023 with {}.", port, option));
    return StoreError(fmt::format("Can't listen on port {}{}: {}", port, address.empty() ? "" : " of " + address,
                                  error.code().message()));
}

// Crash-safe: a certificate is only ever in the folder beside its own key.
void WriteCertificate(const std::filesystem::path& folder, const CertificatePair& pair)
{
    std::filesystem::remove(folder / SelfSignedCertificateFile);
    SyncFolder(folder);
    ReplaceFile(folder / SelfSignedKeyFile, pair.key);
    ReplaceFile(folder / SelfSignedCertificateFile, pair.certificate);
}

} // namespace

struct WorldHost::Impl
{
    explicit Impl(const ServiceSettings& settings) : service(settings) {}
    ~Impl() { Stop(); }

    void Stop()
    {
        if (server)
            server->Stop();
        monitor.reset();
        service.reset();
        server.reset();
    }

    PageResponse Monitor(const PageRequest& request) const
    {
        if (request.path == "/health")
            return !isStopping && service->IsHealthy() ? PageResponse(200, "text/plain", "ok\n")
                                                       : PageResponse(503, "text/plain", "unavailable\n");
        if (request.path == "/metrics")
            return {200, "text/plain; version=0.0.4; charset=utf-8", service->WriteMetrics()};
        return {};
    }

    std::atomic<bool> isStopping = false;
    std::optional<WebServer> server; // outlives the service, which holds its connections
    std::optional<WorldService> service;
    std::optional<WebServer> monitor;
};

WorldHost::WorldHost(ServiceSettings settings)
{
    ReadPair(settings.certificate, settings.key); // throws when they don't fit
    m_shutdownDelay = settings.shutdownDelay;
    m_impl = std::make_unique<Impl>(settings);
    if (settings.signInsPerSecond == 0)
        settings.connectionLimits.maxUnauthenticatedPerNetwork = 0;
    try {
        m_impl->server.emplace(
            WebServerSettings{.certificate = settings.certificate,
                              .key = settings.key,
                              .listenAt = settings.listenAt,
                              .port = settings.port,
                              .isBehindBalancer = settings.isBehindBalancer,
                              .answerHttp2 = AnswerLegacyClient,
                              .ioThreads = CountIoThreads(),
                              .connectionLimits = settings.connectionLimits,
                              .shutdownTimeout = ShutdownTimeout},
            [](const PageRequest&) { return PageResponse(); },
            [&service = *m_impl->service](auto connection) { service.AddClient(std::move(connection)); });
    } catch (const boost::system::system_error& error) {
        throw DescribeListenError(error, settings.listenAt, settings.port, "--port");
    }
    if (!settings.monitorPort)
        return;
    try {
        m_impl->monitor.emplace(WebServerSettings{.listenAt = settings.monitorAt, .port = *settings.monitorPort},
                                [impl = m_impl.get()](const PageRequest& request) { return impl->Monitor(request); });
    } catch (const boost::system::system_error& error) {
        throw DescribeListenError(error, settings.monitorAt, *settings.monitorPort, "--monitor");
    }
}

WorldHost::~WorldHost()
{
    Stop();
}

uint16_t WorldHost::GetPort() const
{
    return m_impl->server->GetPort();
}

uint16_t WorldHost::GetMonitorPort() const
{
    return m_impl->monitor.value().GetPort();
}

void WorldHost::Stop()
{
    if (!m_impl || m_impl->isStopping.exchange(true))
        return;
    std::this_thread::sleep_for(m_shutdownDelay);
    m_impl->Stop();
}

std::string EnsureSelfSignedCertificate(const std::filesystem::path& folder)
{
    MakePrivateFolder(folder);
    const FileLock lock(folder); // others may start at the same moment
    if (!std::filesystem::exists(folder / SelfSignedCertificateFile) ||
        !std::filesystem::exists(folder / SelfSignedKeyFile))
        WriteCertificate(folder, MakeSelfSignedCertificate());
    return GetFingerprint(Read(folder / SelfSignedCertificateFile));
}

std::function<void(const std::filesystem::path&)> PrepareCertificateCopy(const std::filesystem::path& from)
{
    if (!std::filesystem::exists(from / SelfSignedCertificateFile)) // the world was never served
        return [](const auto&) {};
    return [pair =
                ReadPair(from / SelfSignedCertificateFile, from / SelfSignedKeyFile)](const std::filesystem::path& to) {
        const FileLock lock(to);
        if (std::filesystem::exists(to / SelfSignedCertificateFile) &&
            ReadFile(to / SelfSignedCertificateFile) != pair.certificate)
            throw StoreError(fmt::format("{} belongs to another world.", (to / SelfSignedCertificateFile).string()));
        WriteCertificate(to, pair);
    };
}

} // namespace lantern
