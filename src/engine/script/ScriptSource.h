// The lines of a script: from a file, or typed while the game waits.
#pragma once

#include <functional>
#include <optional>
#include <string>

namespace lantern {

class ScriptSource
{
public:
    // "-" is the standard input. A file is read from `firstLine` on. Throws std::runtime_error when there is no such
    // file.
    explicit ScriptSource(const std::string& file, int firstLine = 1);
    ~ScriptSource();
    ScriptSource(const ScriptSource&) = delete;
    ScriptSource& operator=(const ScriptSource&) = delete;

    bool IsTyped() const { return m_handle == 0; }
    // The next line that is neither empty nor a comment; none at the end. Asks `isCancelled` now and then while it
    // waits for typed input.
    std::optional<std::string> ReadLine(const std::function<bool()>& isCancelled);
    int GetLineNumber() const { return m_number; }

private:
    std::optional<std::string> ReadRawLine(const std::function<bool()>& isCancelled);

    int m_handle;
    int m_number = 0;
};

} // namespace lantern
