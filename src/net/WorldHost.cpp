#include "net/WorldHost.h"

#include "engine/device/FileLock.h"
#include "engine/device/Paths.h"
#include "net/Certificates.h"
#include "net/MonitorPort.h"
#include "net/WorldService.h"

#include <absl/synchronization/mutex.h>
#include <atomic>
#include <fmt/format.h>
#include <grpc/support/log.h>
#include <grpcpp/ext/health_check_service_server_builder_option.h>
#include <grpcpp/health_check_service_interface.h>
#include <grpcpp/security/tls_certificate_provider.h>
#include <grpcpp/security/tls_credentials_options.h>
#include <optional>
#include <thread>

namespace lantern {

namespace {

constexpr std::chrono::seconds LongestFarewell{5};
constexpr int RereadCertificateEvery = 600; // seconds

std::shared_ptr<grpc::ServerCredentials> MakeCredentials(const ServiceSettings& settings)
{
    using namespace grpc::experimental;
    TlsServerCredentialsOptions options(std::make_shared<FileWatcherCertificateProvider>(
        settings.key.string(), settings.certificate.string(), RereadCertificateEvery));
    options.watch_identity_key_cert_pairs();
    options.set_cert_request_type(GRPC_SSL_DONT_REQUEST_CLIENT_CERTIFICATE);
    return TlsServerCredentials(options);
}

CertificatePair ReadPair(const std::filesystem::path& certificate, const std::filesystem::path& key)
{
    const auto read = [](const std::filesystem::path& file) {
        if (auto text = ReadFile(file))
            return std::move(*text);
        throw StoreError(fmt::format("{} can't be read; without it nobody is let in.", file.string()));
    };
    const CertificatePair pair{read(certificate), read(key)};
    if (!BelongTogether(pair))
        throw StoreError(fmt::format("{} isn't the key of {}.", key.string(), certificate.string()));
    return pair;
}

// A certificate stands there only beside its own key, whatever happens meanwhile.
void WriteOwn(const std::filesystem::path& folder, const CertificatePair& pair)
{
    std::filesystem::remove(folder / OwnCertificate);
    SyncFolder(folder);
    ReplaceFile(folder / OwnKey, pair.key);
    ReplaceFile(folder / OwnCertificate, pair.certificate);
}

} // namespace

struct WorldHost::Parts
{
    explicit Parts(const ServiceSettings& settings) : service(settings), farewell(settings.farewell) {}

    WorldService service; // outlives the server
    const std::chrono::seconds farewell;
    std::unique_ptr<grpc::Server> server;
    int port = 0;
    std::atomic<bool> isEnding = false;
    std::optional<MonitorPort> monitor;
};

WorldHost::WorldHost(ServiceSettings settings)
{
    ReadPair(settings.certificate, settings.key); // nobody could come in with others
    m_parts = std::make_unique<Parts>(settings);

    // Some systems' libraries look for locks that wait for each other: with thousands of games that takes its time.
    absl::SetMutexDeadlockDetectionMode(absl::OnDeadlockCycle::kIgnore);
    gpr_set_log_function([](gpr_log_func_args*) {}); // it complains about every stranger who knocks
    grpc::EnableDefaultHealthCheckService(true);
    grpc::ServerBuilder builder;
    builder.AddListeningPort(fmt::format("{}:{}", settings.listenAt, settings.port), MakeCredentials(settings),
                             &m_parts->port);
    builder.RegisterCallbackGenericService(&m_parts->service);
    builder.SetMaxReceiveMessageSize(LargestRequest);
    builder.SetMaxSendMessageSize(LargestAnswer);
    // Else it would take in megabytes of a call before anybody has looked at it.
    builder.AddChannelArgument(GRPC_ARG_HTTP2_BDP_PROBE, 0);
    // A packed request may be a thousand times as large as it comes, and is unpacked before anybody looks at its size.
    builder.AddChannelArgument(GRPC_ARG_ENABLE_PER_MESSAGE_DECOMPRESSION, 0);
    builder.AddChannelArgument(GRPC_ARG_ALLOW_REUSEPORT, 0);
    builder.AddChannelArgument(GRPC_ARG_MAX_CONCURRENT_STREAMS, 16); // of one connection; a game needs two
    // Long connections begin anew now and then: so they spread over processes that came later.
    builder.AddChannelArgument(GRPC_ARG_MAX_CONNECTION_AGE_MS, 30 * 60 * 1000);
    builder.AddChannelArgument(GRPC_ARG_MAX_CONNECTION_AGE_GRACE_MS, 10 * 1000);
    // Who only holds a connection is sent away: games listen on theirs.
    builder.AddChannelArgument(GRPC_ARG_SERVER_HANDSHAKE_TIMEOUT_MS, 10 * 1000);
    builder.AddChannelArgument(GRPC_ARG_MAX_CONNECTION_IDLE_MS, 60 * 1000);
    builder.AddChannelArgument(GRPC_ARG_KEEPALIVE_TIME_MS, 60 * 1000);
    builder.AddChannelArgument(GRPC_ARG_HTTP2_MIN_RECV_PING_INTERVAL_WITHOUT_DATA_MS, 20 * 1000);
    m_parts->server = builder.BuildAndStart();
    if (!m_parts->server || m_parts->port == 0)
        throw StoreError(fmt::format("Port {} is taken; --port names another one.", settings.port));
    if (settings.monitorPort)
        m_parts->monitor.emplace(
            settings.monitorAt, *settings.monitorPort,
            [parts = m_parts.get()] { return !parts->isEnding && parts->service.IsWell(); },
            [parts = m_parts.get()] { return parts->service.WriteMetrics(); });
}

WorldHost::~WorldHost()
{
    Stop();
}

uint16_t WorldHost::GetPort() const
{
    return static_cast<uint16_t>(m_parts->port);
}

uint16_t WorldHost::GetMonitorPort() const
{
    return m_parts->monitor.value().GetPort();
}

void WorldHost::Stop()
{
    if (!m_parts || !m_parts->server)
        return;
    m_parts->isEnding = true;
    m_parts->server->GetHealthCheckService()->SetServingStatus(false);
    std::this_thread::sleep_for(m_parts->farewell);
    m_parts->service.EndStreams();
    m_parts->server->Shutdown(std::chrono::system_clock::now() + LongestFarewell);
    m_parts->server->Wait();
    m_parts->server.reset();
}

std::string KeepOwnCertificate(const std::filesystem::path& folder)
{
    MakePrivateFolder(folder);
    const FileLock lock(folder); // others may start at the same moment
    if (!std::filesystem::exists(folder / OwnCertificate) || !std::filesystem::exists(folder / OwnKey))
        WriteOwn(folder, MakeOwnCertificate());
    return GetFingerprint(ReadFile(folder / OwnCertificate).value_or(""));
}

void CarryOwnCertificate(const std::filesystem::path& from, const std::filesystem::path& to)
{
    if (!std::filesystem::exists(from / OwnCertificate)) // nobody has opened it to others yet
        return;
    const CertificatePair pair = ReadPair(from / OwnCertificate, from / OwnKey);
    const FileLock lock(to);
    if (std::filesystem::exists(to / OwnCertificate) && ReadFile(to / OwnCertificate) != pair.certificate)
        throw StoreError(fmt::format("{} belongs to another world.", (to / OwnCertificate).string()));
    WriteOwn(to, pair);
}

} // namespace lantern
