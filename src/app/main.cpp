// Lanternroad: reads the command line, opens the window and plays.
#include "engine/app/Application.h"
#include "engine/app/CommandLine.h"
#include "engine/draw/Window.h"

#include <cstdio>
#include <fmt/format.h>

namespace lantern {
namespace {

struct GameArguments
{
    explicit GameArguments(CommandLine& line) : common(line)
    {
        line.Add("--size", "WIDTHxHEIGHT", "of the window, in pixels", [this](const std::string& text) {
            int end = 0;
            if (std::sscanf(text.c_str(), "%5dx%5d%n", &window.width, &window.height, &end) != 2 ||
                end != static_cast<int>(text.size()) || window.width < 1 || window.height < 1)
                throw ArgumentError(fmt::format("--size wants a size like 540x960, not \"{}\".", text));
        });
        line.AddFlag("--headless", "play without a display, with time that a script steps", window.headless);
    }

    CommonOptions common;
    WindowOptions window;
};

void Play(const GameArguments& arguments)
{
    Window::Get().Open(arguments.window);
    Application::Get().Run(arguments.window.headless ? FrameTime::Stepped : FrameTime::Real);
}

} // namespace
} // namespace lantern

int main(int argc, char** argv)
{
    using namespace lantern;
    CommandLine line("Lanternroad, an idle role-playing game.");
    const GameArguments arguments(line);
    line.Parse(argc, argv);
    try {
        Play(arguments);
    } catch (const std::exception& error) {
        fmt::print(stderr, "{}\n", error.what());
        return 1;
    }
    return 0;
}
