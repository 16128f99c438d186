/*
 * Reads a script through a POSIX file descriptor, which is 0 for typed input. ReadRawLine collects
 * the bytes of a line and counts it; ReadLine trims the result and passes over blanks and
 * comments. So the line number counts lines of the input, not commands.
 */
#include "engine/script/ScriptSource.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <poll.h>
#include <stdexcept>
#include <unistd.h>

namespace lantern {

ScriptSource::ScriptSource(const std::string& file, int firstLine)
    : m_handle(file == "-" ? 0 : open(file.c_str(), O_RDONLY | O_CLOEXEC))
{
    if (m_handle < 0)
        throw std::runtime_error(fmt::format("The script {} can't be read.", file));
    // With `firstLine` 5, four lines are read and counted here, and the next one gets number 5.
    // Typed input skips nothing.
    while (!IsTyped() && m_number < firstLine - 1 && ReadRawLine({}))
        ;
}

ScriptSource::~ScriptSource()
{
    // Descriptor 0 wasn't opened here, so it stays open.
    if (!IsTyped())
        close(m_handle);
}

std::optional<std::string> ScriptSource::ReadLine(const std::function<bool()>& isCancelled)
{
    while (auto line = ReadRawLine(isCancelled)) {
        const size_t start = line->find_first_not_of(" \t");
        const size_t end = line->find_last_not_of(" \t\r");
        if (start != std::string::npos && (*line)[start] != '#')
            return line->substr(start, end + 1 - start);
    }
    return std::nullopt;
}

// Reads single bytes: the rest of the input is for the process that `restart` starts.
std::optional<std::string> ScriptSource::ReadRawLine(const std::function<bool()>& isCancelled)
{
    std::string line;
    for (char letter;;) {
        pollfd waiting{m_handle, POLLIN, 0};
        // Without `isCancelled` there is no poll, and read may block.
        while (isCancelled && poll(&waiting, 1, 50) < 1) // none yet, or a signal came
            if (isCancelled())
                return std::nullopt;
        if (read(m_handle, &letter, 1) != 1) {
            // A last line without a line break still counts.
            if (line.empty())
                return std::nullopt;
            break;
        }
        if (letter == '\n')
            break;
        line += letter;
    }
    ++m_number;
    return line;
}

} // namespace lantern
