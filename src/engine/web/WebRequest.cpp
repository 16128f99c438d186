#include "engine/web/WebRequest.h"

#include <algorithm>
#include <curl/curl.h>
#include <fmt/format.h>
#include <memory>

namespace lantern {

namespace {

constexpr size_t MaxResponseBytes = 16 << 20;

size_t AddToBody(const char* data, size_t, size_t length, std::string* body)
{
    if (body->size() + length > MaxResponseBytes)
        return 0; // ends the transfer
    body->append(data, length);
    return length;
}

std::string FindHost(const std::string& address)
{
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), &curl_url_cleanup);
    char* found = nullptr;
    if (curl_url_set(url.get(), CURLUPART_URL, address.c_str(), 0) != CURLUE_OK ||
        curl_url_get(url.get(), CURLUPART_HOST, &found, 0) != CURLUE_OK)
        return "";
    std::string host = found;
    curl_free(found);
    return host;
}

std::string DescribeError(CURLcode code, long status)
{
    switch (code) {
    case CURLE_OK:
        return status >= 400 ? fmt::format("HTTP status {}", status) : "";
    case CURLE_COULDNT_RESOLVE_HOST:
        return "Cannot resolve destination host";
    case CURLE_COULDNT_CONNECT:
        return "Cannot connect to destination host";
    default:
        return curl_easy_strerror(code);
    }
}

using CurlText = std::unique_ptr<char, decltype(&curl_free)>;

std::string Encode(const std::string& text)
{
    const CurlText encoded(curl_easy_escape(nullptr, text.data(), static_cast<int>(text.size())), &curl_free);
    return encoded ? encoded.get() : "";
}

std::string Decode(std::string_view encoded)
{
    std::string text(encoded);
    std::ranges::replace(text, '+', ' ');
    int length = 0;
    const CurlText decoded(curl_easy_unescape(nullptr, text.data(), static_cast<int>(text.size()), &length),
                           &curl_free);
    return decoded ? std::string(decoded.get(), length) : "";
}

} // namespace

WebResponse RequestWebBlocking(const WebRequest& request)
{
    static const CURLcode prepared = curl_global_init(CURL_GLOBAL_DEFAULT);
    WebResponse response{.host = FindHost(request.url)};
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> transfer(curl_easy_init(), &curl_easy_cleanup);
    if (prepared != CURLE_OK || !transfer) {
        response.error = "Web requests are not available";
        return response;
    }
    CURL* curl = transfer.get();
    curl_slist* headers = nullptr;
    for (const std::string& header : request.headers)
        headers = curl_slist_append(headers, header.c_str());
    const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> ownedHeaders(headers, &curl_slist_free_all);

    curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    // Requests over HTTPS don't follow redirects to HTTP.
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, request.url.starts_with("http:") ? "http,https" : "https");
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);
    curl_easy_setopt(curl, CURLOPT_TIMEOUT, static_cast<long>(request.timeout));
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L); // this is not the only thread
    if (!request.caFile.empty())
        curl_easy_setopt(curl, CURLOPT_CAINFO, request.caFile.c_str());
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, AddToBody);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &response.body);
    if (request.body) {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body->size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body->c_str());
    }
    const CURLcode code = curl_easy_perform(curl);
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &response.status);
    response.error = DescribeError(code, response.status);
    return response;
}

Task<WebResponse> RequestWeb(WebRequest request)
{
    co_return co_await Background([request = std::move(request)] { return RequestWebBlocking(request); });
}

std::string WriteForm(const WebForm& form)
{
    std::string text;
    for (const auto& [name, value] : form)
        text += fmt::format("{}{}={}", text.empty() ? "" : "&", Encode(name), Encode(value));
    return text;
}

WebForm ReadForm(std::string_view text)
{
    WebForm form;
    while (!text.empty()) {
        const std::string_view field = text.substr(0, text.find('&'));
        text.remove_prefix(std::min(field.size() + 1, text.size()));
        const size_t end = std::min(field.find('='), field.size());
        form.emplace(Decode(field.substr(0, end)), Decode(field.substr(std::min(end + 1, field.size()))));
    }
    return form;
}

std::optional<UtcTime> ParseWebDate(const std::string& text)
{
    const time_t seconds = curl_getdate(text.c_str(), nullptr);
    if (seconds < 0)
        return std::nullopt;
    return UtcTime(std::chrono::seconds(seconds));
}

} // namespace lantern
