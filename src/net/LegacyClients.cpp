#include "net/LegacyClients.h"

#include <algorithm>

namespace lantern {

namespace {

using namespace std::string_literals;

constexpr size_t Greeting = 24, Head = 9; // bytes before the first part, and of each part's head
enum Kind : char
{
    Headers = 1,
    Settings = 4
};
constexpr char EndOfCall = 5; // and of its headers

std::string WritePart(Kind kind, char flags, std::string_view call, const std::string& content)
{
    return "\0\0"s + static_cast<char>(content.size()) + static_cast<char>(kind) + flags + std::string(call) + content;
}

std::string WriteHeader(const std::string& name, const std::string& value)
{
    return '\0' + std::string(1, static_cast<char>(name.size())) + name + static_cast<char>(value.size()) + value;
}

} // namespace

std::string AnswerLegacyClient(std::string_view said)
{
    if (said.empty()) // it waits for this before it asks
        return WritePart(Settings, 0, "\0\0\0\0"s, "");
    said.remove_prefix(std::min(Greeting, said.size()));
    while (said.size() >= Head) {
        if (said[3] == Headers)
            return WritePart(Headers, EndOfCall, said.substr(5, 4),
                             '\x88' + WriteHeader("content-type", "application/grpc") +
                                 WriteHeader("grpc-status", "9") +
                                 WriteHeader("grpc-message", "this game is too old for the world"));
        const auto byte = [&](size_t place) { return static_cast<unsigned char>(said[place]); };
        said.remove_prefix(std::min<size_t>(Head + (byte(0) << 16 | byte(1) << 8 | byte(2)), said.size()));
    }
    return "";
}

} // namespace lantern
