// Hosts a world for games on other machines.
#include "cloud/AppleService.h"
#include "cloud/GameWorld.h"
#include "engine/app/CommandLine.h"
#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "engine/documents/WorldFile.h"
#include "net/WorldHost.h"
#include "tables/TableManager.h"

#include <arpa/inet.h>
#include <csignal>
#include <fmt/format.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <thread>

namespace lantern {

namespace {

volatile std::sig_atomic_t isAskedToEnd = 0;

// How others in the same network reach this machine.
std::string FindOwnAddress()
{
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

void Host(ServiceSettings settings, std::string name, const std::filesystem::path& apple)
{
    Tables().Load(LanguageType::ENG); // the rules ask them
    settings.place = GetWorldFile();
    settings.world = MakeGameWorld();
    std::string fingerprint;
    if (settings.certificate.empty()) {
        settings.certificate = Paths::Get().world / "service.pem";
        settings.key = Paths::Get().world / "service.key";
        fingerprint = KeepOwnCertificate(settings.certificate, settings.key);
    }
    std::unique_ptr<AppleService> signIns;
    if (!apple.empty()) {
        const auto keep = [=](const std::string& nonceHash, const std::string& subject, const std::string& access) {
            WorldFile(settings.place, settings.world).KeepConsent(nonceHash, subject, access);
        };
        signIns = std::make_unique<AppleService>(ReadAppleSettings(apple), settings.certificate, settings.key, keep);
        settings.getWebPage = [&](const std::string& nonceHash) { return signIns->GetPage(nonceHash); };
        settings.takeBackConsent = [&](const std::string& access) { signIns->TakeBack(access); };
    }
    WorldHost host(settings);
    const WorldAddress address{name.empty() ? FindOwnAddress() : name, host.GetPort(), fingerprint};
    fmt::print("The world is open. Others join it with:\n\n    ./play --world {}\n\nCtrl+C closes it.\n",
               address.GetText());
    std::fflush(stdout);

    const auto offset = Clock::Get().GetUtcNow() - std::chrono::system_clock::now(); // see --date
    while (!isAskedToEnd) {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        Clock::Get().SetUtcNow(
            std::chrono::floor<std::chrono::milliseconds>(std::chrono::system_clock::now() + offset));
    }
}

} // namespace

} // namespace lantern

int main(int argc, char** argv)
{
    using namespace lantern;
    CommandLine line("Hosts a world for games on other machines, until Ctrl+C.");
    CommonOptions common(line);
    ServiceSettings settings;
    std::string name;
    std::filesystem::path apple;
    int port = WorldAddress::DefaultPort;
    Paths::Get().world = Paths::Get().world.parent_path() / "hosted"; // not the one that is played in alone
    line.Add("--port", "N", "where games call; 0 for any that is free", port);
    line.Add("--name", "NAME", "how others find this machine: a name or a number", name);
    line.Add("--certificate", "FILE", "one that everybody can check, in place of the service's own",
             settings.certificate);
    line.Add("--key", "FILE", "its key", settings.key);
    line.Add("--apple", "FILE", "settings for sign-ins with Apple", apple);
    line.Parse(argc, argv);
    settings.port = static_cast<uint16_t>(port);
    std::signal(SIGINT, [](int) { isAskedToEnd = 1; });
    std::signal(SIGTERM, [](int) { isAskedToEnd = 1; });
    try {
        Host(settings, name, apple);
    } catch (const std::exception& error) {
        fmt::print(stderr, "host: {}\n", error.what());
        return 1;
    }
}
