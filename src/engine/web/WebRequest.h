// An HTTP client. A worker waits for the response, the game goes on meanwhile:
//
//     const WebResponse response = co_await RequestWeb({.url = timeUrl});
//     if (response.error.empty()) ...
#pragma once

#include "engine/async/Task.h"
#include "engine/device/Clock.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

struct WebRequest
{
    std::string url; // http or https; certificates are always checked
    std::vector<std::string> headers = {};
    std::optional<std::string> body = {}; // with a body: POST; without: GET
    int timeout = 20;                     // seconds
    std::string caFile = {};              // trusted certificate authorities; empty: the system's
};

struct WebResponse
{
    std::string error; // empty when all went well
    std::string body;
    std::string host; // of the requested URL, for messages
    long status = 0;  // 200 and so on; 0 when there was no response
};

Task<WebResponse> RequestWeb(WebRequest request);
WebResponse RequestWebBlocking(const WebRequest& request); // waits for the response: not for the game's thread

// The fields of an HTML form by name; as text they are URL-encoded: "name=value&name=value".
using WebForm = std::map<std::string, std::string>;
std::string WriteForm(const WebForm& form);
WebForm ReadForm(std::string_view text);

// A date as the web writes it: "Sun, 06 Nov 1994 08:49:37 GMT".
std::optional<UtcTime> ParseWebDate(const std::string& text);

} // namespace lantern
