// A load test with many players at once. Each has an account, a name, a session and a connection, like a real game.
#include "cloud/Collections.h"
#include "core/FeatureTypes.h"
#include "CrowdPlayer.h"
#include "engine/app/CommandLine.h"
#include "engine/device/Paths.h"
#include "net/OpenFileLimit.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <fstream>
#include <thread>
#include <unistd.h>

namespace lantern {

namespace {

using Time = std::chrono::steady_clock;
using Action = Task<> (CrowdPlayer::*)(CallStatistics&);

constexpr int MaxPlayers = 100'000;
constexpr int ThreadCount = 4;   // for all connections
constexpr int MaxSeconds = 1500; // a service ends each connection after half an hour
constexpr int MaxCallsPerSecond = 100'000;

struct Workload
{
    const char* name;
    const char* help;
    Action action;
    int perSecond; // of all players together
    int64_t started = 0;
    CallStatistics statistics = {};
};

struct Crowd
{
    std::vector<std::unique_ptr<CrowdPlayer>> players;
    size_t next = 0;
};

double GetSecondsSince(Time::time_point begin)
{
    return std::chrono::duration<double>(Time::now() - begin).count();
}

void RunFrame()
{
    static const auto begin = Time::now();
    Scheduler::Get().Tick(0, GetSecondsSince(begin));
    std::this_thread::sleep_for(std::chrono::microseconds(100));
}

// Each player does it once, `atOnce` of them at the same time. Returns the number of answers.
size_t RunForAll(Crowd& crowd, const char* name, Action action, int atOnce)
{
    constexpr auto work = [](Crowd& crowd, Action action, CallStatistics& statistics) -> Task<> {
        while (crowd.next < crowd.players.size())
            co_await (*crowd.players[crowd.next++].*action)(statistics);
    };
    CallStatistics statistics;
    crowd.next = 0;
    const auto begin = Time::now();
    std::vector<Task<>> workers;
    for (int i = 0; i < atOnce; ++i)
        workers.push_back(work(crowd, action, statistics));
    while (!std::ranges::all_of(workers, &Task<>::IsDone))
        RunFrame();
    statistics.Print(name, GetSecondsSince(begin));
    return statistics.responseTimes.size();
}

// The next player without a pending call; none when there are few.
CrowdPlayer* FindIdle(Crowd& crowd)
{
    for (size_t i = 0; i < std::min<size_t>(crowd.players.size(), 100); ++i) {
        CrowdPlayer& player = *crowd.players[crowd.next++ % crowd.players.size()];
        if (!player.isBusy && player.IsSubscribed())
            return &player;
    }
    return nullptr;
}

// Sends calls at fixed rates, however fast they are answered.
void RunWorkloads(Crowd& crowd, std::span<Workload> workloads, int seconds)
{
    int waiting = 0;
    constexpr auto play = [](CrowdPlayer& player, Workload& workload, int& waiting) -> Task<> {
        player.isBusy = true;
        ++waiting;
        co_await (player.*workload.action)(workload.statistics);
        --waiting;
        player.isBusy = false;
    };
    const auto begin = Time::now();
    while (GetSecondsSince(begin) < seconds) {
        for (Workload& workload : workloads)
            for (; static_cast<double>(workload.started) < GetSecondsSince(begin) * workload.perSecond;
                 ++workload.started)
                if (CrowdPlayer* player = FindIdle(crowd))
                    play(*player, workload, waiting).Forget();
                else
                    ++workload.statistics.skipped;
        RunFrame();
    }
    while (waiting > 0)
        RunFrame();
    const double passed = GetSecondsSince(begin);
    for (Workload& workload : workloads)
        if (workload.perSecond > 0)
            workload.statistics.Print(workload.name, passed);
}

// Kilobytes that a process holds; 0 when there is none.
int64_t GetMemory(int process)
{
    int64_t all = 0, held = 0;
    std::ifstream(fmt::format("/proc/{}/statm", process)) >> all >> held;
    return held * sysconf(_SC_PAGESIZE) / 1024;
}

struct Arguments
{
    int players = 1000;
    int first = 0;
    int atOnce = 200;
    int perAddress = 0;
    int languages = ToInt(ChatCountry::MAX);
    int seconds = 30;
    int service = 0;
};

void Check(const Arguments& arguments, std::span<const Workload> workloads)
{
    const auto check = [](const std::string& name, int number, int least, int most) {
        if (number < least || number > most)
            throw ArgumentError(fmt::format("--{} expects a number from {} to {}.", name, least, most));
    };
    check("players", arguments.players, 1, MaxPlayers);
    check("first", arguments.first, 0, MaxPlayers);
    check("at-once", arguments.atOnce, 1, MaxPlayers);
    check("per-address", arguments.perAddress, 0, MaxPlayers);
    check("languages", arguments.languages, 1, ToInt(ChatCountry::MAX));
    check("seconds", arguments.seconds, 1, MaxSeconds);
    for (const Workload& workload : workloads)
        check(workload.name, workload.perSecond, 0, MaxCallsPerSecond);
}

WorldAddress FindWorld()
{
    if (Paths::Get().worldAddress.empty())
        throw ArgumentError("--world needs the address that ./host --name localhost prints.");
    const WorldAddress address = ParseWorldAddress(Paths::Get().worldAddress);
    if (!address.IsOnThisMachine())
        throw ArgumentError("The load test only runs against a server on this machine, not " + address.host + ".");
    return address;
}

// 127.1.0.0 and so on: all of 127.0.0.0/8 is this machine.
std::string GetSourceAddress(int player, int perAddress)
{
    if (perAddress == 0)
        return "";
    const int number = player / perAddress;
    return fmt::format("127.{}.{}.{}", 1 + (number >> 16), number >> 8 & 255, number & 255);
}

void Run(const Arguments& arguments, std::span<Workload> workloads)
{
    Check(arguments, workloads);
    const WorldAddress address = FindWorld();
    RaiseOpenFileLimit();
    Tables().Load(LanguageType::ENG);

    std::array<ConnectionThread, ThreadCount> threads;
    Crowd crowd;
    for (int i = 0; i < arguments.players; ++i) {
        const auto language = static_cast<ChatCountry>(i % arguments.languages);
        const int number = arguments.first + i;
        crowd.players.push_back(std::make_unique<CrowdPlayer>(
            number, threads[i % ThreadCount], address, GetSourceAddress(number, arguments.perAddress),
            DocumentReference{std::string(Collections::Chat), std::string(EnumName(language))}));
    }
    const int64_t memory = GetMemory(arguments.service);
    CallStatistics::PrintHead();
    if (RunForAll(crowd, "connect", &CrowdPlayer::Connect, arguments.atOnce) == 0)
        throw std::runtime_error("No answer from the server.");
    RunForAll(crowd, "sign in", &CrowdPlayer::SignIn, arguments.atOnce);
    RunForAll(crowd, "enter", &CrowdPlayer::Enter, arguments.atOnce);
    const int64_t memoryOfAll = GetMemory(arguments.service) - memory;
    RunWorkloads(crowd, workloads, arguments.seconds);
    fmt::print(
        "{} of {} players are still connected.\n",
        std::ranges::count_if(crowd.players, &CrowdPlayer::IsSubscribed, [](const auto& p) -> auto& { return *p; }),
        arguments.players);
    if (arguments.service != 0)
        fmt::print("Server memory per player: {} kB after signing in, {} kB at the end.\n",
                   memoryOfAll / arguments.players, (GetMemory(arguments.service) - memory) / arguments.players);
}

} // namespace

} // namespace lantern

int main(int argc, char** argv)
{
    using namespace lantern;
    CommandLine line(
        "Simulates many players at once in a world on this machine, and measures response times. The players\n"
        "stay in that world, so use a temporary one. Start its server with --sign-ins 0, or use --per-address 1.");
    CommonOptions common(line, {"--world"});
    Arguments arguments;
    Workload workloads[] = {{"save", "small saves", &CrowdPlayer::Save, 200},
                            {"opponents", "searches for arena opponents", &CrowdPlayer::FindOpponents, 10},
                            {"ranking", "views of a ranking", &CrowdPlayer::ReadRanking, 10},
                            {"chat", "chat messages", &CrowdPlayer::Chat, 1}};
    line.Add("--players", "N", "number of players", arguments.players);
    line.Add("--first", "N", "number of the first player, for several load tests side by side", arguments.first);
    line.Add("--at-once", "N", "players that sign in at the same time", arguments.atOnce);
    line.Add("--per-address", "N", "players on each client address (127.x.x.x); 0: all share one",
             arguments.perAddress);
    line.Add("--languages", "N", "languages of the players; each has its own chat channel", arguments.languages);
    line.Add("--seconds", "N", "duration of the requests below", arguments.seconds);
    line.Add("--service", "PROCESS", "process id of the server, to measure its memory", arguments.service);
    for (Workload& workload : workloads)
        line.Add(fmt::format("--{}", workload.name), "N",
                 fmt::format("{} per second, of all players together", workload.help), workload.perSecond);
    line.Parse(argc, argv);
    try {
        Run(arguments, workloads);
    } catch (const std::exception& error) {
        fmt::print(stderr, "crowd: {}\n", error.what());
        return 1;
    }
}
