#include "net/LegacyClients.h"

#include <algorithm>

namespace lantern {

namespace {

using namespace std::string_literals;

constexpr size_t PrefaceBytes = 24, FrameHeaderBytes = 9; // of HTTP/2
enum Kind : char                                          // of frames
{
    Headers = 1,
    Settings = 4
};
constexpr char EndOfStream = 5; // and end of headers

std::string WriteFrame(Kind kind, char flags, std::string_view stream, const std::string& content)
{
    return "\0\0"s + static_cast<char>(content.size()) + static_cast<char>(kind) + flags + std::string(stream) +
           content;
}

std::string WriteHeader(const std::string& name, const std::string& value)
{
    return '\0' + std::string(1, static_cast<char>(name.size())) + name + static_cast<char>(value.size()) + value;
}

} // namespace

std::string AnswerLegacyClient(std::string_view received)
{
    if (received.empty()) // the client waits for this before it calls
        return WriteFrame(Settings, 0, "\0\0\0\0"s, "");
    received.remove_prefix(std::min(PrefaceBytes, received.size()));
    while (received.size() >= FrameHeaderBytes) {
        if (received[3] == Headers)
            return WriteFrame(Headers, EndOfStream, received.substr(5, 4),
                              '\x88' + WriteHeader("content-type", "application/grpc") +
                                  WriteHeader("grpc-status", "9") +
                                  WriteHeader("grpc-message", "this game is too old for the world"));
        const auto byte = [&](size_t index) { return static_cast<unsigned char>(received[index]); };
        received.remove_prefix(
            std::min<size_t>(FrameHeaderBytes + (byte(0) << 16 | byte(1) << 8 | byte(2)), received.size()));
    }
    return "";
}

} // namespace lantern
