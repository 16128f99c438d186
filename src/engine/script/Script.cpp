#include "engine/script/Script.h"

#include "engine/app/Application.h"
#include "engine/app/CommandLine.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "engine/script/Expectation.h"
#include "engine/script/SceneSearch.h"
#include "engine/script/ScriptExtensions.h"
#include "engine/ui/KeyInput.h"
#include "engine/ui/PointerInput.h"

#include <chrono>
#include <cstdio>
#include <fmt/format.h>
#include <thread>

namespace lantern {

namespace {

constexpr double ExpectTimeout = 3; // seconds
constexpr double AwaitTimeout = 600;
constexpr std::chrono::milliseconds PollInterval{10}; // between polls for changes by other players
constexpr double DragSeconds = 0.3;
constexpr double DragRest = 0.15; // before the release, so that lists don't scroll on
constexpr int FilmColumns = 6;
constexpr int FilmWidth = 2160; // pixels, at most

std::chrono::milliseconds ToMilliseconds(double seconds)
{
    return std::chrono::milliseconds(static_cast<int64_t>(seconds * 1000));
}

void MoveClock(double seconds)
{
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + ToMilliseconds(seconds));
}

void Print(const std::string& text)
{
    fmt::print("{}\n", text);
    std::fflush(stdout);
}

} // namespace

struct Script::BuiltInCommand
{
    const char* name;
    const char* arguments;
    const char* help;
    Task<> (Script::*run)(std::string arguments);
};

const Script::BuiltInCommand Script::Commands[] = {
    {"wait", "TIME", "lets the game run: 2, 90s, 5m", &Script::Wait},
    {"skip", "TIME", "moves the clock forward at once: 26h, 2d", &Script::Skip},
    {"tap", "PATH or X,Y", "the end of a path is enough; 0,0 is the middle of the screen", &Script::Tap},
    {"hold", "TIME PATH", "presses and holds", &Script::Hold},
    {"drag", "X,Y PATH", "presses, and moves by X,Y; up is positive", &Script::Drag},
    {"type", "TEXT", "types into the text field that was tapped", &Script::Type},
    {"back", "", "presses the back key", &Script::Back},
    {"pause", "TIME", "puts the game into the background", &Script::PauseGame},
    {"close", "", "presses the window's close button", &Script::Close},
    {"restart", "[TIME]", "closes the game and starts it again, at once or after this time", &Script::Restart},
    {"size", "WIDTHxHEIGHT", "sets the window size in pixels", &Script::Resize},
    {"expect", "text WORDS, no text WORDS, shown PATH, hidden PATH, or NAME = VALUE",
     "NAME is the path of a text, or a value such as GOLD, Level or Stage; also with != < > <= >=", &Script::Expect},
    {"await", "the same", "like expect, but waits up to ten minutes, for changes by other players", &Script::Await},
    {"shot", "FILE.png", "saves a screenshot", &Script::Shot},
    {"film", "FILE.png COUNT [TIME]", "saves COUNT frames in one picture, consecutive or TIME apart", &Script::Film},
    {"tree", "[PATH]", "lists everything that is shown", &Script::Tree},
    {"help", "", "lists the commands", &Script::Help},
    {"quit", "", "ends the game at once", &Script::Quit},
};

Script::Script(const std::string& file, int firstLine, std::filesystem::path pictures)
    : m_source(file, firstLine),
      m_name(file),
      m_pictures(std::move(pictures))
{
}

Script::~Script()
{
    Application::Get().SetInputSource(nullptr);
    Scheduler::Get().Cancel(m_scope);
}

void Script::Start()
{
    Application::Get().SetInputSource([this] {
        if (m_input)
            m_input->Set(true);
    });
    Run().Forget();
}

Task<> Script::Frame()
{
    m_input.emplace();
    co_await *m_input;
}

Task<> Script::Run()
{
    co_await Frame();
    const auto isTerminating = [] { return Application::Get().IsTerminating(); };
    while (const auto line = m_source.ReadLine(isTerminating)) {
        m_output.clear();
        std::string message;
        try {
            co_await ExecuteLine(*line);
        } catch (const std::exception& error) {
            message = error.what();
        }
        if (m_source.IsTyped()) {
            Print(m_output + (message.empty() ? "ok" : message));
        } else if (message.empty()) {
            fmt::print("{}", m_output);
        } else {
            Fail(*line, message);
            break;
        }
    }
    if (isTerminating())
        co_await Frame(); // never comes: the game has no more input while it saves and quits
    m_finished = true;
    Application::Get().Quit();
}

void Script::Fail(const std::string& line, const std::string& message)
{
    m_failure = fmt::format("{}:{}: {}: {}", m_name, m_source.GetLineNumber(), line, message);
    if (!Window::Get().IsOpen())
        return;
    try {
        Save(Application::Get().CaptureFrame(), "failed.png");
    } catch (const std::exception& error) {
        m_failure += fmt::format("\n{}", error.what()); // the script has to end all the same
    }
}

void Script::End()
{
    MoveClock(m_restartDelay);
    if (m_restartLine > 0 && m_source.IsTyped())
        Print("ok");
    if (m_finished || m_restartLine > 0 || m_source.IsTyped())
        return;
    if (Application::Get().IsTerminating())
        m_failure = fmt::format("{}:{}: The game was terminated.", m_name, m_source.GetLineNumber());
    else if (const auto line = m_source.ReadLine({}))
        Fail(*line, "The game closed before this line.");
}

Task<> Script::ExecuteLine(std::string line)
{
    const std::string name = TakeWord(line);
    for (const BuiltInCommand& command : Commands)
        if (command.name == name)
            co_return co_await (this->*command.run)(std::move(line));
    if (const auto word = ScriptCommands().find(name); word != ScriptCommands().end()) {
        const double end = Clock::Get().GetRealTime() + ExpectTimeout;
        while (word->second.isReady && !word->second.isReady() && Clock::Get().GetRealTime() < end)
            co_await Frame();
        word->second.run(line);
        PointerInput::Get().AcceptNewTargets();
        co_return co_await Frame();
    }
    throw ScriptError(fmt::format("Unknown command \"{}\"; help lists the commands.", name));
}

// --- time ---

Task<> Script::RunSeconds(double seconds)
{
    const double end = Clock::Get().GetRealTime() + seconds;
    do
        co_await Frame();
    while (Clock::Get().GetRealTime() < end);
}

Task<> Script::Wait(std::string time)
{
    co_await RunSeconds(ParseSeconds(time));
}

Task<> Script::Skip(std::string time)
{
    MoveClock(ParseSeconds(time));
    co_await Frame();
}

Task<> Script::PauseGame(std::string time)
{
    Application::Get().Suspend(ToMilliseconds(ParseSeconds(time)));
    co_await Frame();
}

// --- touches and keys ---

// Waits until the object is visible and not covered.
Task<Vec2> Script::AwaitTapPosition(std::string target)
{
    if (const auto position = ParsePosition(target))
        co_return *position;
    const double end = Clock::Get().GetRealTime() + ExpectTimeout;
    for (;;) {
        try {
            const Vec2 position = FindTapPosition(FindShown(target));
            if (!PointerInput::Get().IsAccidentalTap(position) || Clock::Get().GetRealTime() >= end)
                co_return position;
        } catch (const ScriptError&) {
            if (Clock::Get().GetRealTime() >= end)
                throw;
        }
        co_await Frame();
    }
}

Task<> Script::Press(std::string target, double seconds)
{
    const Vec2 position = co_await AwaitTapPosition(std::move(target));
    PointerInput::Get().Press(position);
    co_await RunSeconds(seconds);
    PointerInput::Get().Release(position);
    co_await Frame();
}

Task<> Script::Tap(std::string target)
{
    co_await Press(std::move(target), 0);
}

Task<> Script::Hold(std::string arguments)
{
    const double seconds = ParseSeconds(TakeWord(arguments));
    co_await Press(std::move(arguments), seconds);
}

Task<> Script::Drag(std::string arguments)
{
    const std::string word = TakeWord(arguments);
    const auto delta = ParsePosition(word);
    if (!delta)
        throw ScriptError(fmt::format("Invalid distance \"{}\": expected one such as 0,300.", word));
    const Vec2 start = co_await AwaitTapPosition(std::move(arguments));
    PointerInput::Get().Press(start);
    const double begin = Clock::Get().GetRealTime();
    for (double progress = 0; progress < 1;) {
        co_await Frame();
        progress = std::min((Clock::Get().GetRealTime() - begin) / DragSeconds, 1.0);
        PointerInput::Get().Move(start + *delta * static_cast<float>(progress));
    }
    co_await RunSeconds(DragRest);
    PointerInput::Get().Release(start + *delta);
    co_await Frame();
}

Task<> Script::Type(std::string text)
{
    if (!KeyInput::Get().GetFocusedField())
        throw ScriptError("No text field is active; tap one first.");
    KeyInput::Get().Type(text);
    co_await Frame();
}

Task<> Script::Back(std::string)
{
    KeyInput::Get().PressBack();
    co_await Frame();
}

// --- the window ---

Task<> Script::Close(std::string)
{
    Application::Get().RequestClose();
    co_await RunSeconds(ExpectTimeout); // unless it asks something, the game saves and goes meanwhile
}

Task<> Script::Restart(std::string delay)
{
    m_restartDelay = delay.empty() ? 0 : ParseSeconds(delay);
    m_restartLine = m_source.GetLineNumber() + 1;
    co_await Close("");
    Application::Get().Quit();
    co_await Frame();
}

Task<> Script::Resize(std::string text)
{
    const auto size = ParseSize(text);
    if (!size)
        throw ScriptError(fmt::format("Invalid size \"{}\": expected one such as 540x960.", text));
    Window::Get().SetSize(size->width, size->height);
    co_await Frame();
    Application::Get().Draw();
    co_await Frame();
}

// --- checks and screenshots ---

Task<> Script::Expect(std::string expectation)
{
    co_await WaitUntil(std::move(expectation), ExpectTimeout);
}

Task<> Script::Await(std::string expectation)
{
    co_await WaitUntil(std::move(expectation), AwaitTimeout);
}

// Changes by other players in a shared world take real time even where frames take none, so the game waits for them.
Task<> Script::WaitUntil(std::string expectation, double timeout)
{
    const auto check = ParseExpectation(expectation);
    const double end = Clock::Get().GetRealTime() + ExpectTimeout;
    const auto earliestEnd = std::chrono::steady_clock::now() + std::chrono::duration<double>(timeout);
    for (;;) {
        std::string message;
        try {
            message = check();
        } catch (const ScriptError& error) {
            message = error.what();
        }
        if (message.empty())
            co_return;
        if (Clock::Get().GetRealTime() >= end) {
            if (std::chrono::steady_clock::now() >= earliestEnd)
                throw ScriptError(message);
            std::this_thread::sleep_for(PollInterval);
        }
        co_await Frame();
    }
}

void Script::Save(const Bitmap& bitmap, const std::string& file)
{
    const std::filesystem::path path = m_pictures / file;
    std::filesystem::create_directories(path.parent_path());
    if (!SaveBitmap(bitmap, path))
        throw ScriptError(fmt::format("{} could not be written.", path.string()));
    m_output += fmt::format("{}\n", path.string());
}

Task<> Script::Shot(std::string file)
{
    Save(Application::Get().CaptureFrame(), file);
    co_return;
}

Task<> Script::Film(std::string arguments)
{
    const std::string file = TakeWord(arguments);
    const std::string number = TakeWord(arguments);
    const double pause = arguments.empty() ? 0 : ParseSeconds(arguments);
    const int count = static_cast<int>(ParseNumber(number).value_or(0));
    if (count < 1 || count > 240)
        throw ScriptError(fmt::format("Invalid number of frames \"{}\": expected 1 to 240.", number));
    const int columns = std::min(count, FilmColumns);
    Bitmap sheet;
    for (int i = 0; i < count; ++i) {
        Bitmap frame = Application::Get().CaptureFrame();
        frame = frame.Shrink(1 + (columns * frame.width - 1) / FilmWidth);
        if (i == 0)
            sheet = Bitmap(frame.width * columns, frame.height * ((count + columns - 1) / columns), 0xff000000);
        sheet.Paste(frame, i % columns * frame.width, i / columns * frame.height);
        co_await RunSeconds(pause);
    }
    Save(sheet, file);
}

Task<> Script::Tree(std::string path)
{
    m_output = DescribeTree(path.empty() ? Scene::Get().GetRoot() : FindShown(path));
    co_return;
}

Task<> Script::Help(std::string)
{
    const auto describe = [this](std::string_view name, std::string_view arguments, std::string_view help) {
        m_output += fmt::format("{} {}{}{}\n", name, arguments, help.empty() ? "" : "  -- ", help);
    };
    for (const BuiltInCommand& command : Commands)
        describe(command.name, command.arguments, command.help);
    for (const auto& [name, command] : ScriptCommands())
        describe(name, command.arguments, command.help);
    co_return;
}

Task<> Script::Quit(std::string)
{
    m_finished = true;
    Application::Get().Quit();
    co_await Frame();
}

} // namespace lantern
