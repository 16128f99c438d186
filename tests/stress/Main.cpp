/*
 * Starts either the tests or, if the first argument is --process, one registered function in their
 * place. Test files register such functions while their globals are initialized, so the table is
 * filled before main looks anything up. A RunningProcess starts this same program again with
 * --process, a name and arguments, and reads through a pipe what the function prints. Kill ends
 * the process, but what it had already written can still be read.
 */
#include "Stress.h"

#include <cerrno>
#include <charconv>
#include <csignal>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <map>
#include <spawn.h>
#include <stdexcept>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

namespace lantern {

namespace {

StressOptions g_options;

std::map<std::string, StressProcess>& GetProcesses()
{
    // Created on first use, as globals of other source files register here in an order that isn't
    // defined.
    static std::map<std::string, StressProcess> processes;
    return processes;
}

template <class Number>
Number ParseNumber(std::string_view text)
{
    Number number = 0;
    // Text that doesn't begin with a number, or one out of range, leaves 0, which for --count
    // means the test's own default.
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

int Run(int argc, char** argv)
{
    const std::vector<std::string> arguments(argv + 1, argv + argc);
    if (arguments.size() >= 2 && arguments[0] == "--process") {
        GetProcesses().at(arguments[1])(std::span(arguments).subspan(2));
        return 0;
    }
    testing::InitGoogleTest(&argc, argv);
    // GoogleTest has removed its own flags by now, so what is left is read as pairs of name and
    // value.
    for (int i = 1; i + 1 < argc; i += 2)
        if (std::string_view(argv[i]) == "--count")
            g_options.count = ParseNumber<int>(argv[i + 1]);
        else if (std::string_view(argv[i]) == "--seed")
            g_options.seed = ParseNumber<uint64_t>(argv[i + 1]);
    return RUN_ALL_TESTS();
}

} // namespace

const StressOptions& GetStressOptions()
{
    return g_options;
}

bool AddStressProcess(std::string name, StressProcess run)
{
    return GetProcesses().emplace(std::move(name), run).second;
}

RunningProcess::RunningProcess(const std::string& name, std::vector<std::string> arguments)
{
    arguments.insert(arguments.begin(), {"test_stress", "--process", name});
    std::vector<char*> words;
    for (std::string& argument : arguments)
        words.push_back(argument.data());
    words.push_back(nullptr);

    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::system_error(errno, std::generic_category());
    m_output = ends[0];
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    const int error = posix_spawn(&m_id, "/proc/self/exe", &actions, nullptr, words.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    // The child now holds the only writing end, so reading reports the end once the child is gone.
    close(ends[1]);
    if (error)
        throw std::system_error(error, std::generic_category());
}

RunningProcess::~RunningProcess()
{
    Kill();
    close(m_output);
}

std::string RunningProcess::ReadLine()
{
    size_t end;
    while ((end = m_read.find('\n')) == std::string::npos) {
        char bytes[4096];
        const ssize_t count = read(m_output, bytes, sizeof bytes);
        // An unfinished last line is dropped, so a number cut off by the kill never counts as
        // reported.
        if (count <= 0)
            return {};
        m_read.append(bytes, static_cast<size_t>(count));
    }
    const std::string line = m_read.substr(0, end);
    m_read.erase(0, end + 1);
    return line;
}

void RunningProcess::Kill()
{
    // Setting the id to 0 makes a second call harmless. Waiting ensures that the process is gone
    // on return.
    if (const pid_t id = std::exchange(m_id, 0)) {
        kill(id, SIGKILL);
        waitpid(id, nullptr, 0);
    }
}

} // namespace lantern

int main(int argc, char** argv)
{
    return lantern::Run(argc, argv);
}
