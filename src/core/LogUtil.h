// Debug log of data errors that the game tolerates, such as unknown ids and values out of range. It is discarded unless
// a sink is set, as by the companion tool.
#pragma once

#include <fmt/format.h>
#include <functional>
#include <string>

namespace lantern {

class LogUtil
{
public:
    using Sink = std::function<void(const std::string&)>;
    static void SetSink(Sink sink) { s_sink = std::move(sink); }

    template <class... Values>
    static void Log(fmt::format_string<Values...> text, Values&&... values)
    {
        if (s_sink)
            s_sink(fmt::format(text, std::forward<Values>(values)...));
    }

private:
    static inline Sink s_sink;
};

} // namespace lantern
