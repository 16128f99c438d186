// Lanternroad: reads the command line, opens the window and plays.
#include "app/Gallery.h"
#include "app/GameScriptCommands.h"
#include "app/GameWindow.h"
#include "app/StartScene.h"
#include "app/title/WorldChoice.h"
#include "core/GameOptions.h"
#include "core/Random.h"
#include "engine/app/Application.h"
#include "engine/app/CommandLine.h"
#include "engine/device/Clock.h"
#include "engine/device/Device.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "engine/script/Script.h"
#include "engine/sound/Mixer.h"
#include "tables/TableManager.h"
#include "ui/WidgetSetup.h"

#include <csignal>
#include <cstdlib>
#include <fmt/chrono.h>
#include <linux/close_range.h>
#include <malloc.h>
#include <unistd.h>

namespace lantern {
namespace {

struct GameArguments
{
    explicit GameArguments(CommandLine& line) : common(line)
    {
        line.Add("--size", "WIDTHxHEIGHT", "window size in pixels", [this](const std::string& text) {
            const auto size = ParseSize(text);
            if (!size)
                throw ArgumentError(fmt::format("--size expects a size such as 540x960, not \"{}\".", text));
            window.width = size->width;
            window.height = size->height;
        });
        line.AddFlag("--headless", "run a script without a display, as fast as possible", window.headless);
        line.Add("--script", "FILE", "run this script; - reads commands from the terminal", script);
        line.Add("--from", "LINE", "start the script at this line", firstLine);
        line.Add("--shots", "FOLDER", "folder for the script's screenshots", shots);
        line.AddFlag("--gallery", "browse the built art and sounds instead of playing", gallery);
        line.Add("--sound", "FILE.wav", "record the sound to this file instead of playing it", sound);
    }

    CommonOptions common;
    WindowOptions window;
    std::string script;
    int firstLine = 1;
    bool gallery = false;
    std::filesystem::path shots = ".";
    std::filesystem::path sound;
};

// Arguments for the game that replaces this process at its end; empty if none does.
std::vector<std::string> restartArguments;

// Runs last, by atexit.
void ReplaceProcess()
{
    if (restartArguments.empty())
        return;
    std::vector<char*> arguments;
    for (std::string& argument : restartArguments)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    std::fflush(nullptr); // unwritten output would be lost
    close_range(3, ~0u, CLOSE_RANGE_CLOEXEC);
    execv("/proc/self/exe", arguments.data());
    std::perror("The game could not be restarted");
    std::_Exit(EXIT_FAILURE);
}

void OpenWindow(const WindowOptions& options)
{
    try {
        Window::Get().Open(options);
    } catch (const std::runtime_error& error) {
        if (options.headless)
            throw;
        throw std::runtime_error(
            fmt::format("{} ./play --headless runs a short tour without one and saves screenshots.", error.what()));
    }
}

// Large blocks, such as images, get memory mappings of their own, which are returned to the system when freed.
void LimitHeapFragmentation()
{
    mallopt(M_MMAP_THRESHOLD, 256 << 10);
    mallopt(M_TRIM_THRESHOLD, 8 << 20); // keeps what the next frame needs again
}

// The same world and player at the current time, without the options that only apply to the start of a script.
std::vector<std::string> MakeRestartArguments(int argc, char** argv, int line)
{
    std::vector<std::string> arguments(argv, argv + argc);
    for (const std::string option : {"--player", "--date", "--from", "--sound"})
        for (size_t i = 1; i < arguments.size(); ++i)
            if (arguments[i] == option || arguments[i].starts_with(option + "="))
                arguments.erase(arguments.begin() + i, arguments.begin() + i + (arguments[i] == option ? 2 : 1));
    const std::tm now = fmt::gmtime(Clock::Get().GetUtcNow());
    for (const std::string& word :
         {std::string("--date"), fmt::format("{:%Y-%m-%dT%H:%M:%S}", now), std::string("--from"), std::to_string(line)})
        arguments.push_back(word);
    return arguments;
}

void OpenDevices(const GameArguments& arguments)
{
    const bool headless = arguments.window.headless;
    OpenWindow(arguments.window);
    Texture::SetSynchronousLoading(true);
    SetUpWindow();
    Texture::SetSynchronousLoading(!arguments.script.empty()); // so that its screenshots are complete
    if (headless)
        SetLinkOpener([](const std::string& address) { LogProblem(fmt::format("Open in a browser: {}", address)); });
    if (arguments.sound.empty())
        Mixer::Get().Open(headless);
    else
        Mixer::Get().OpenFile(arguments.sound);
}

void OpenGame(const GameArguments& arguments)
{
    if (arguments.common.seed)
        Random::Get().Seed(*arguments.common.seed);
    if (const std::string& name = arguments.common.language; !name.empty()) {
        const auto language = ParseEnum<LanguageType>(name);
        if (!language)
            throw std::runtime_error(fmt::format("Unknown language {}.", name));
        GameOptions::Instance().SetLanguage(*language);
    }
    if (!arguments.common.player.empty() && !Paths::Get().worldAddress.empty())
        throw std::runtime_error("--player works only in local worlds, not on a server.");
    // Scripts can move the clock and start any battle, and a seed that was tried before tells what summons will bring.
    if ((!arguments.script.empty() || arguments.common.seed) && !WorldChoice::StayOnThisMachine())
        throw std::runtime_error("--script and --seed work only in local worlds and on servers of this machine.");
    if (!arguments.common.hasWorld && arguments.common.player.empty())
        WorldChoice::RestoreLastWorld();
    SceneObject& root = Scene::Get().GetRoot();
    if (!arguments.gallery) {
        root.AddChild("StartScene").AddComponent<StartScene>(arguments.common.player);
        return;
    }
    Tables().Load(LanguageType::ENG);
    SetUpWidgets();
    root.AddChild("Gallery").AddComponent<Gallery>();
}

void ReportLostError(std::exception_ptr error)
{
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        LogProblem(exception.what());
    }
}

// Clears the scene before main ends, because its objects still use tables, records and the sound when they are
// destroyed.
struct SceneEnd
{
    ~SceneEnd() { Scene::Get().Clear(); }
};

void Play(const GameArguments& arguments, int argc, char** argv)
{
    const SceneEnd sceneEnd;
    const bool headless = arguments.window.headless;
    if (headless && arguments.script.empty())
        throw std::runtime_error("--headless needs --script FILE, or --script - to type commands.");
    std::optional<Script> script;
    if (!arguments.script.empty()) {
        RegisterScriptCommands();
        script.emplace(arguments.script, arguments.firstLine, arguments.shots);
    } else {
        std::signal(SIGPIPE, SIG_IGN); // the program that reads the log may end before the game
    }

    Scheduler::Get().SetErrorSink(ReportLostError);
    OpenDevices(arguments);
    OpenGame(arguments);
    if (script)
        script->Start();
    Application::Get().Run(headless ? TimeStep::Fixed : TimeStep::Variable);
    if (!script)
        return;
    script->End();
    if (script->GetRestartLine() > 0)
        restartArguments = MakeRestartArguments(argc, argv, script->GetRestartLine());
    if (!script->GetFailure().empty())
        throw std::runtime_error(script->GetFailure());
}

} // namespace
} // namespace lantern

int main(int argc, char** argv)
{
    using namespace lantern;
    std::atexit(ReplaceProcess);
    LimitHeapFragmentation();
    CommandLine line("Lanternroad, an idle role-playing game.");
    const GameArguments arguments(line);
    line.Parse(argc, argv);
    try {
        Play(arguments, argc, argv);
    } catch (const std::exception& error) {
        fmt::print(stderr, "{}\n", error.what());
        if (!arguments.window.headless && arguments.script.empty()) // a player sees no terminal
            ShowSystemMessage(fmt::format("{}\n\nIf this happens again, reinstall the game.", error.what()));
        return 1;
    }
    return 0;
}
