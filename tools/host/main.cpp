// Serves a world to clients on other machines.
#include "cloud/AppleService.h"
#include "cloud/LoginDocument.h"
#include "cloud/WorldStore.h"
#include "engine/app/CommandLine.h"
#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "engine/device/PrivilegeDrop.h"
#include "engine/documents/DatabaseWorld.h"
#include "engine/documents/DocumentDatabase.h"
#include "net/OpenFileLimit.h"
#include "net/WorldHost.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <arpa/inet.h>
#include <boost/asio/ip/address.hpp>
#include <csignal>
#include <cstdio>
#include <fmt/format.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

namespace lantern {

namespace {

constexpr int ShutdownTimeout = 4; // seconds, besides --farewell
volatile std::sig_atomic_t isStopRequested = 0;
volatile std::sig_atomic_t shutdownDelay = 0; // seconds

// The alarm ends the process even while a worker waits for an unreachable database. Nothing is lost: all that was
// reported as saved is stored.
void RequestStop(int)
{
    if (isStopRequested)
        return;
    isStopRequested = 1;
    std::signal(SIGALRM, [](int) { _exit(0); });
    alarm(shutdownDelay + ShutdownTimeout);
}

// How others in the same network reach this machine, when it listens there.
std::string FindOwnAddress(const std::string& listenAt)
{
    if (!listenAt.empty() && !boost::asio::ip::make_address(listenAt).is_unspecified())
        return listenAt;
    std::string found = "localhost";
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0)
        return found;
    for (const ifaddrs* entry = list; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || (entry->ifa_flags & IFF_LOOPBACK) ||
            !(entry->ifa_flags & IFF_RUNNING))
            continue;
        char text[INET_ADDRSTRLEN];
        found =
            inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(entry->ifa_addr)->sin_addr, text, sizeof(text));
        break;
    }
    freeifaddrs(list);
    return found;
}

struct HostArguments
{
    ServiceSettings settings;
    std::string name; // of this machine, for others
    bool practiceShop = false;
    std::string monitorPort;
    std::filesystem::path apple; // settings for sign-ins with Apple; empty: there are none
};

uint16_t ReadPort(const std::string& text)
{
    int port = 0, end = 0;
    if (std::sscanf(text.c_str(), "%5d%n", &port, &end) != 1 || end != static_cast<int>(text.size()) || port < 0 ||
        port > 0xffff)
        throw ArgumentError("Invalid port \"" + text + "\": expected a number from 0 to 65535.");
    return static_cast<uint16_t>(port);
}

// "17373", or "+10000": relative to the port for clients.
uint16_t ReadMonitorPort(const std::string& text, uint16_t gamePort)
{
    return text.starts_with('+') ? ReadPort(std::to_string(gamePort + ReadPort(text.substr(1)))) : ReadPort(text);
}

std::string ReadAddress(const std::string& text)
{
    boost::system::error_code error;
    boost::asio::ip::make_address(text, error);
    if (error && !text.empty())
        throw ArgumentError("Invalid address \"" + text + "\": expected an IP address such as 127.0.0.1.");
    return text;
}

std::unique_ptr<AppleService> StartAppleService(const std::filesystem::path& file, ServiceSettings& settings)
{
    if (file.empty())
        return nullptr;
    AppleSettings apple = ReadAppleSettings(file);
    apple.listenAt = settings.listenAt;
    apple.isBehindBalancer = settings.isBehindBalancer;
    if (settings.signInsPerSecond == 0)
        apple.maxPerClient = 0;
    auto service = std::make_unique<AppleService>(
        std::move(apple), settings.certificate, settings.key,
        [worldFile = settings.worldFile, world = settings.world](
            const std::string& hashedProof, const std::string& subject, const std::string& accessToken) {
            DatabaseWorld(worldFile, world).StoreWebSignInResult(hashedProof, subject, accessToken);
        });
    settings.getWebPage = [&service = *service](const std::string& nonceHash, uint16_t port) {
        return service.GetSignInUrl(nonceHash, port);
    };
    settings.revokeConsent = [&service = *service](const std::string& access) { service.RevokeConsent(access); };
    return service;
}

// Advances the clock, since there are no frames. `offset` is there for --date.
void RunClock(std::stop_token stop)
{
    const auto offset = Clock::Get().GetUtcNow() - std::chrono::system_clock::now();
    while (!stop.stop_requested()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        Clock::Get().SetUtcNow(
            std::chrono::floor<std::chrono::milliseconds>(std::chrono::system_clock::now() + offset));
    }
}

// An SQLite file has one writer at a time. In PostgreSQL many writers share one wait for the disk.
int CountWorkers(const std::filesystem::path& world)
{
    constexpr int PostgresWorkers = 20; // four such processes fit into PostgreSQL's default max_connections
    const int cores = static_cast<int>(std::max(4u, std::thread::hardware_concurrency()));
    return IsInPostgres(world) ? std::max(cores, PostgresWorkers) : cores;
}

void Host(HostArguments arguments)
{
    if (arguments.settings.certificate.empty() != arguments.settings.key.empty())
        throw ArgumentError("--certificate and --key must be given together.");
    if (!arguments.monitorPort.empty())
        arguments.settings.monitorPort = ReadMonitorPort(arguments.monitorPort, arguments.settings.port);
    RaiseOpenFileLimit();
    Tables().Load(LanguageType::ENG); // the rules ask them
    const PrivilegeDrop drop(Paths::Get().world);
    drop.MakePermanent();
    if (!drop.GetName().empty())
        fmt::print("Running as {0}, who owns the world's folder, instead of root.\n", drop.GetName());
    ServiceSettings& settings = arguments.settings;
    settings.worldFile = GetWorldFile();
    umask(077); // files are private to the owner; SQLite gives those beside a database its permissions
    std::error_code error;
    std::filesystem::permissions(settings.worldFile, std::filesystem::perms(0600), error);
    settings.world = MakeGameWorld();
    std::string fingerprint;
    if (settings.certificate.empty()) {
        settings.certificate = Paths::Get().world / SelfSignedCertificateFile;
        settings.key = Paths::Get().world / SelfSignedKeyFile;
        fingerprint = EnsureSelfSignedCertificate(Paths::Get().world);
    }
    const Document shop{{LoginField::PracticeShop, arguments.practiceShop}};
    bool isShopSettled = false;
    DocumentDatabase(settings.worldFile, settings.world).Write([&](DocumentTransaction& documents) {
        const bool before = documents.Get(LoginDocument).data.Get(LoginField::PracticeShop, arguments.practiceShop);
        isShopSettled = before == arguments.practiceShop;
        if (isShopSettled)
            documents.Merge(LoginDocument, shop); // the field may not exist yet
    });
    if (settings.workers <= 0)
        settings.workers = CountWorkers(settings.worldFile);

    const std::jthread clock(RunClock);
    const std::unique_ptr<AppleService> apple = StartAppleService(arguments.apple, settings);
    WorldHost host(settings);
    if (!isShopSettled) // only now: a second host, which fails above, must not change it for the players
        DocumentDatabase(settings.worldFile, settings.world).Write([&](DocumentTransaction& documents) {
            documents.Merge(LoginDocument, shop);
        });
    const std::string name = !arguments.name.empty() ? arguments.name : FindOwnAddress(settings.listenAt);
    fmt::print("The server is running. Players join with:\n\n    ./play --world {}\n\n"
               "Friends choose the same server on the title screen, such as Global 2.\nCtrl+C stops it.\n",
               WorldAddress{name, host.GetPort(), fingerprint}.GetText());
    std::fflush(stdout);
    while (!isStopRequested)
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
}

} // namespace

} // namespace lantern

int main(int argc, char** argv)
{
    using namespace lantern;
    CommandLine line("Serves a world to clients on other machines. Ctrl+C stops it. See docs/hosting.md.");
    Paths::Get().world = Paths::Get().world.parent_path() / "hosted"; // not the one that is played in alone
    CommonOptions common(line, {"--world FOLDER", "--date"});
    HostArguments arguments;
    ServiceSettings& settings = arguments.settings;
    int seconds = 0;
    settings.port = WorldAddress::DefaultPort;
    settings.workers = 0;
    line.Add("--port", "N", "port for clients, by default 7373; 0: any free one",
             [&](const std::string& text) { settings.port = ReadPort(text); });
    line.Add("--listen", "ADDRESS", "IP address to listen on; by default all of this machine",
             [&](const std::string& text) { settings.listenAt = ReadAddress(text); });
    line.Add("--name", "NAME", "host name or IP address at which clients reach this machine", arguments.name);
    line.AddFlag("--practice-shop", "players get for free what costs money in the shop", arguments.practiceShop);
    line.Add("--certificate", "FILE", "PEM file of an official certificate, instead of the self-signed one",
             settings.certificate);
    line.Add("--key", "FILE", "PEM file of its private key", settings.key);
    line.Add("--apple", "FILE", "settings for sign-in with Apple; see docs/apple.md", arguments.apple);
    line.Add("--monitor", "[ADDRESS:]PORT", "serve /health and /metrics there; +N: N above the port for clients",
             [&](const std::string& text) {
                 const size_t colon = text.rfind(':');
                 if (colon != std::string::npos)
                     settings.monitorAt = ReadAddress(text.substr(0, colon));
                 arguments.monitorPort = text.substr(colon == std::string::npos ? 0 : colon + 1);
             });
    line.AddFlag("--balancer", "clients connect through a load balancer that sends the PROXY protocol",
                 settings.isBehindBalancer);
    line.Add("--farewell", "SECONDS", "keep serving this long after a stop signal, until load balancers notice",
             seconds);
    line.Add("--workers", "N", "worker threads, each with a database connection; 0: automatic", settings.workers);
    line.Add("--calls", "N", "rate limit: requests per second and player; 0: none", settings.callsPerSecond);
    line.Add("--sign-ins", "N", "rate limit: sign-ins per second and client address; 0: no limits per address",
             settings.signInsPerSecond);
    line.Parse(argc, argv);
    shutdownDelay = std::max(seconds, 0);
    settings.shutdownDelay = std::chrono::seconds(shutdownDelay);
    std::signal(SIGINT, RequestStop);
    std::signal(SIGTERM, RequestStop);
    try {
        Host(std::move(arguments));
    } catch (const std::exception& error) {
        fmt::print(stderr, "host: {}\n", error.what());
        return 1;
    }
}
