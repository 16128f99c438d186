// Startup time and memory of the game, measured on the program itself.
#include "engine/device/Paths.h"
#include "Limits.h"

#include <chrono>
#include <cstdio>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

namespace lantern {

// A game process that executes script lines from a pipe.
class Game
{
public:
    Game()
    {
        int lines[2];
        int answers[2];
        if (pipe(lines) != 0 || pipe(answers) != 0)
            return;
        m_process = fork();
        if (m_process == 0) {
            dup2(lines[0], 0);
            dup2(answers[1], 1);
            for (const int end : {lines[0], lines[1], answers[0], answers[1]})
                close(end);
            const std::string program = Paths::Get().assets.parent_path() / "lanternroad";
            execl(program.c_str(), "lanternroad", "--headless", "--script", "-", "--shots", "/tmp", "--size", "540x960",
                  nullptr);
            _exit(1);
        }
        close(lines[0]);
        close(answers[1]);
        m_lines = fdopen(lines[1], "w");
        m_answers = fdopen(answers[0], "r");
    }
    ~Game()
    {
        std::fclose(m_lines); // ends it
        std::fclose(m_answers);
        waitpid(m_process, nullptr, 0);
        std::filesystem::remove("/tmp/lanternroad-bench.png");
    }

    // False when the game has ended.
    bool Play(const std::string& line)
    {
        std::fprintf(m_lines, "%s\n", line.c_str());
        std::fflush(m_lines);
        char answer[4096];
        while (std::fgets(answer, sizeof(answer), m_answers))
            if (std::string(answer) == "ok\n")
                return true;
        return false;
    }

    double GetMegabytes() const
    {
        const std::string status = ReadFile("/proc/" + std::to_string(m_process) + "/status").value_or("");
        const size_t position = status.find("VmRSS:");
        return position == std::string::npos ? 0 : std::stod(status.substr(position + 6)) / 1024;
    }

private:
    pid_t m_process = -1;
    std::FILE* m_lines = nullptr;
    std::FILE* m_answers = nullptr;
};

static void FirstFrame(benchmark::State& state)
{
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        Game client;
        if (!client.Play("shot lanternroad-bench.png"))
            state.SkipWithError("the game does not start");
        state.counters["s"] = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    }
}
LIMIT(FirstFrame, 1.0, "s");

static void GameMemory(benchmark::State& state)
{
    for (auto _ : state) {
        Game client;
        if (!client.Play("wait 5") || !client.Play("shot lanternroad-bench.png"))
            state.SkipWithError("the game does not start");
        state.counters["MB"] = client.GetMegabytes();
    }
}
LIMIT(GameMemory, 250, "MB");

} // namespace lantern
