// A second player in your world, controlled by typed commands: to chat, to found a guild, to fight in the arena.
// Several can run at once, each with a profile of its own.
#include "cloud/CloudStoreService.h"
#include "core/constants/Social.h"
#include "core/GameOptions.h"
#include "core/LogUtil.h"
#include "core/TextId.h"
#include "engine/app/CommandLine.h"
#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "features/arena/ArenaOpponentList.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/social/ChatData.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <chrono>
#include <fmt/format.h>
#include <iostream>
#include <poll.h>
#include <set>
#include <thread>
#include <unistd.h>

namespace lantern {

namespace {

// Everything that a screen would show is printed, and "hear" can wait for it.
std::vector<std::string> printed;

// Output that "hear" should find must go through here. The flush matters when another program
// reads the output through a pipe, where lines would otherwise stay in the buffer.
void Print(const std::string& line)
{
    printed.push_back(line);
    fmt::print("{}\n", line);
    std::fflush(stdout);
}

// Stands in for the screens of the game: what would open a box becomes a line with a prefix, and
// nobody has to confirm it.
class CompanionHost : public CloudHost
{
public:
    using CloudHost::CloudHost;

    // Prints the message and carries on; the process isn't restarted.
    void RestartWithMessage(NetworkErrorKind error) override
    {
        Print(fmt::format("[box] {} {}", GetText(TextId::GameMustRestart), EnumName(error)));
    }
    void ShowPopupOK(std::string text) override { Print("[box] " + text); }
    void ShowQuitMessage(std::string text) override { Print("[box] " + text); }
    void ShowPopupVersionUpdate(std::string text) override { Print("[box] " + text); }
    void ShowMessageGM(std::string text, double) override { Print("[operators] " + text); }
    void RefreshLobby(LobbyPart part) override
    {
        // Other parts of the lobby have no counterpart in a text window.
        if (part != LobbyPart::CHAT)
            return;
        // Each refresh walks through both channels from the start, so the set decides what is new:
        // emplace reports true just for the first entry with this channel, time and user.
        for (const ChatChannelType channel : {ChatChannelType::WORLD, ChatChannelType::GUILD})
            for (const ChatEntry& entry : Player().Chat().GetChannel(channel))
                if (entry.time > 0 && m_printed.emplace(channel, entry.time, entry.userId).second)
                    Print(fmt::format("[{}] {}: {}", EnumName(channel), entry.nickName, entry.text));
    }

private:
    // Lives as long as the host, so a channel that is loaded again doesn't print its old messages
    // twice.
    std::set<std::tuple<ChatChannelType, std::int64_t, std::string>> m_printed;
};

// --- time ---

void RunFrame()
{
    using Time = std::chrono::steady_clock;
    // The clock advances by the time measured since the last frame, not by the five milliseconds
    // of sleep, so slow frames don't make the game lag behind. It goes first, so that the
    // scheduler, the player and the cloud work with the new time.
    static Time::time_point last = Time::now();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    Clock::Get().Advance(std::chrono::duration<double>(Time::now() - std::exchange(last, Time::now())).count());
    Scheduler::Get().Tick(Clock::Get().GetTime(), Clock::Get().GetRealTime());
    Player().Tick();
    Cloud().Tick();
}

template <class T>
T Wait(Task<T> task)
{
    // Tasks get ahead through the ticks in RunFrame, so blocking here without frames would wait
    // forever. Commands may therefore be written as plain sequences while the game goes on.
    while (!task.IsDone())
        RunFrame();
    return task.Result();
}

// --- commands ---

void Enter(const std::string& server)
{
    // The name is checked before anything is sent, so a typing error leaves the session as it was.
    const auto type = ParseEnum<ServerType>(server.empty() ? "KOR1" : server);
    if (!type)
        throw ArgumentError("Unknown server \"" + server + "\".");
    // Each step needs the one before: the version check comes first, the sign-in yields the user
    // id, and the player is loaded with that id before the chats are subscribed.
    Wait(Cloud().CheckVersionAsync());
    const AccountResult account = Wait(Cloud().Accounts().SignInAsGuest());
    // Thrown so that main prints the reason and waits for the next command.
    if (account.outcome != AccountOutcome::Succeeded)
        throw ArgumentError(account.error);
    Wait(Cloud().LoadPlayerAsync(account.userId, LoginType::GUEST, *type));
    Cloud().Chat().Subscribe(ChatChannelType::WORLD);
    Cloud().Chat().Subscribe(ChatChannelType::GUILD);
}

void Show(const std::string&)
{
    // Reads what this client holds at the moment and asks the server for nothing.
    const PlayerData& player = Player();
    Print(fmt::format("{}, level {}, stage {}, arena rating {}, {} crystals, guild \"{}\"",
                      player.Profile().GetNickName(), player.Profile().GetLevel(), player.Profile().GetStageBest(),
                      player.Dungeons().GetArenaRating(), player.Profile().GetGoods(GoodsType::CRYSTAL),
                      player.Guild().GetGuildName()));
}

void Name(const std::string& name)
{
    Wait(Cloud().SetNickNameAsync(name, 0));
}

void Say(const std::string& text)
{
    // Prints nothing itself. The message appears once RefreshLobby finds it in the channel, so
    // "hear" can wait for it.
    Wait(Cloud().Chat().SendAsync(ChatChannelType::WORLD, text));
}

void Tell(const std::string& text)
{
    Wait(Cloud().Chat().SendAsync(ChatChannelType::GUILD, text));
}

void Found(const std::string& name)
{
    // Adds the price on every call, before the guild is requested, so that even a new player can
    // pay.
    Player().Profile().AddGoods(GoodsType::CRYSTAL, GameConstants::GuildCreateCost);
    if (Wait(Cloud().Guild().CreateAsync(0, name, "", GuildJoinType::FREE)))
        Print("founded " + name);
}

void Join(const std::string& name)
{
    // Indexed by the result of JoinAsync, so the order must match that enum, and a new result
    // needs a text here. Result 1 prints "waits for the approval of" and the name.
    constexpr std::string_view results[] = {"joined", "waits for the approval of", "finds no place in", "finds no"};
    Print(fmt::format("{} {}", results[static_cast<int>(Wait(Cloud().Guild().JoinAsync(name)))], name));
}

void Leave(const std::string&)
{
    if (Wait(Cloud().Guild().QuitAsync()))
        Print("left the guild");
}

void Members(const std::string&)
{
    // Loads the guild first, so that members who joined or left meanwhile are listed correctly.
    Wait(Cloud().Guild().LoadAsync());
    for (const GuildMember& member : Player().GuildWar().GetGuild().GetMembers())
        Print(fmt::format("{} {}", EnumName(member.GetMemberGradeType()), member.GetNickName()));
}

// Changes the rating by as many matches as that takes, and saves the party as an arena team.
void Match(const std::string& text)
{
    // A negative number loses points. Text that isn't a number counts as 0, which still spends one
    // ticket and saves.
    const int change = std::atoi(text.c_str());
    // The division drops the remainder, and the extra match makes up for it: were the stake 20, a
    // change of 50 would take 2 + 1 = 3 matches.
    const int matches = std::abs(change) / GameConstants::ArenaRatingStake + 1;
    Player().Dungeons().AddArenaRating(change);
    Player().Dungeons().GetDungeonRecord(BattleType::ARENA).SpendTickets(matches);
    // The player with the new rating and tickets is saved before the arena entry, so the entry
    // never runs ahead of the save.
    Wait(Cloud().SaveAsync());
    Wait(Cloud().Arena().SaveAsync(BattleType::ARENA));
}

void Opponents(const std::string&)
{
    for (const Document& entry : Wait(Cloud().Arena().QueryByRatingAsync(BattleType::ARENA, 300))) {
        ArenaUserEntry opponent;
        opponent.Parse(entry, 0);
        Print(fmt::format("{} {}", opponent.GetRating(), opponent.GetNickName()));
    }
}

// Searches everything printed since the start, not just new lines. A message that arrived before
// the command is therefore found, but so is an older line with the same text; scripts should wait
// for texts that occur once.
void WaitForText(const std::string& text)
{
    // The option can extend the wait but not shorten it: 10 becomes 60, while 300 stays.
    const double timeout = std::max(60, Paths::Get().worldTimeout); // generous, for busy machines
    const double start = Clock::Get().GetRealTime();
    const auto isPrinted = [&] {
        return std::ranges::any_of(printed, [&](const std::string& line) { return line.find(text) != line.npos; });
    };
    while (!isPrinted()) {
        // Ends as a failed command, so the session continues but the exit code tells of it.
        if (Clock::Get().GetRealTime() - start > timeout)
            throw ArgumentError("Timed out waiting for \"" + text + "\".");
        RunFrame();
    }
}

struct Command
{
    std::string_view name;
    std::string_view argument;
    std::string_view help;
    void (*run)(const std::string& argument);
};

// The single list behind both the dispatch in Run and the help text; a new command needs just a
// row here and its function.
constexpr Command Commands[] = {
    {"enter", "[SERVER]", "joins the game, the first time as a new player", Enter},
    {"show", "", "shows the player's name, level and guild", Show},
    {"name", "NAME", "sets the nickname", Name},
    {"say", "TEXT", "writes to the world chat", Say},
    {"tell", "TEXT", "writes to the guild chat", Tell},
    {"found", "NAME", "creates a guild", Found},
    {"join", "NAME", "joins a guild", Join},
    {"leave", "", "leaves the guild", Leave},
    {"members", "", "lists the guild's members", Members},
    {"match", "POINTS", "wins or loses arena matches that change the rating by this much", Match},
    {"opponents", "", "lists arena opponents", Opponents},
    {"hear", "TEXT", "waits for a chat message or a box with this text", WaitForText},
};

std::string DescribePurpose()
{
    std::string text = "Another player in your world, controlled by typed commands:\n";
    // Name and argument are joined first, so that the padding to 16 characters applies to both
    // together and the help texts line up.
    for (const Command& command : Commands)
        text += fmt::format("\n  {:16} {}", fmt::format("{} {}", command.name, command.argument), command.help);
    return text;
}

void Run(const std::string& line)
{
    // Without a space, the whole line is the name. "say hello all" splits into "say" and "hello
    // all"; for "show", both limits keep the position at 4, the end of the line, where substr
    // gives an empty argument instead of throwing.
    const std::size_t space = std::min(line.find(' '), line.size());
    const auto command = std::ranges::find(Commands, std::string_view(line).substr(0, space), &Command::name);
    if (command == std::end(Commands))
        throw ArgumentError("Unknown command \"" + line + "\"; --help lists the commands.");
    // Before the player is loaded there is nothing to show or change. Waiting for a text needs no
    // player, and "enter" is what loads one.
    if (!Player().IsLoaded() && command->run != Enter && command->run != WaitForText)
        throw ArgumentError("The player isn't in the game yet; use \"enter\" first.");
    command->run(line.substr(std::min(space + 1, line.size())));
}

// Waits for the next typed line while the game goes on.
bool ReadLine(std::string& line)
{
    pollfd input{STDIN_FILENO, POLLIN, 0};
    // Lines that came together may already be in the buffer of cin, where poll can't see them, so
    // the buffer is checked first. At the end of input poll returns too; getline then fails and
    // ends the loop in main.
    while (std::cin.rdbuf()->in_avail() <= 0 && poll(&input, 1, 0) == 0)
        RunFrame();
    return static_cast<bool>(std::getline(std::cin, line));
}

} // namespace

} // namespace lantern

int main(int argc, char** argv)
{
    using namespace lantern;
    CommandLine arguments(DescribePurpose());
    CommonOptions common(arguments, {"--profile", "--world", "--date", "--timeout"});
    arguments.Parse(argc, argv);
    // Must come before the first input. It gives cin a buffer of its own, whose content in_avail
    // reports in ReadLine.
    std::ios::sync_with_stdio(false);

    // A failed command doesn't end the session, but the exit code is 1 if there was one, which
    // scripts can check.
    bool allDone = true;
    // Notes go to stderr, so that stdout carries just the printed lines.
    LogUtil::SetSink([](const std::string& note) { fmt::print(stderr, "{}\n", note); });
    try {
        GameOptions::Instance().SetChatCountry(ChatCountry::ENGLISH);
        Tables().Load(LanguageType::ENG);
        CompanionHost host(Cloud());
        Cloud().Init(host);
        for (std::string line; ReadLine(line);) {
            try {
                if (!line.empty())
                    Run(line);
            } catch (const TaskCancelled&) {
                Print("(cancelled)");
                allDone = false;
            } catch (const std::exception& error) {
                Print(error.what());
                allDone = false;
            }
        }
        // Closed while the host, which Init received, still exists.
        Cloud().Close();
    } catch (const std::exception& error) {
        fmt::print(stderr, "companion: {}\n", error.what());
        return 1;
    }
    return allDone ? 0 : 1;
}
