#include "FakeAppleServer.h"

#include <fmt/format.h>
#include <regex>

namespace lantern {

void MakeLocalCertificate(const std::filesystem::path& certificate, const std::filesystem::path& key)
{
    const std::string command =
        fmt::format("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -days 2 -subj /CN=localhost"
                    " -addext subjectAltName=IP:127.0.0.1 -keyout '{}' -out '{}' 2>/dev/null",
                    key.string(), certificate.string());
    if (std::system(command.c_str()) != 0)
        throw std::runtime_error("no certificate could be made");
}

FakeAppleServer::FakeAppleServer(const std::filesystem::path& folder)
    : m_certificate(folder / "apple.pem"),
      m_serviceCertificate(folder / "service.pem"),
      m_server(
          [&] {
              MakeLocalCertificate(m_certificate, folder / "apple.key");
              return WebServerSettings{
                  .certificate = m_certificate, .key = folder / "apple.key", .listenAt = "127.0.0.1", .threads = 2};
          }(),
          [this](const PageRequest& request) { return Answer(request); })
{
}

PageResponse FakeAppleServer::Answer(const PageRequest& request)
{
    const auto answer = [](const nlohmann::json& content) {
        return PageResponse(200, "application/json", content.dump());
    };
    if (isDown)
        return {503, "text/plain", ""};
    if (request.path == "/auth/keys")
        return answer({{"keys", {m_key.Publish(keyId)}}});
    WebForm form = request.form.value();
    if (request.path == "/auth/token") {
        const auto code = m_codes.extract(form["code"]);
        if (code.empty() || std::ranges::count(form["client_secret"], '.') != 2 || form["client_id"] != "lantern")
            return {400, "text/plain", ""};
        nlohmann::json payload{{"sub", "player 7"}, {"nonce", code.mapped()}};
        for (const auto& [name, value] : claims.items())
            payload[name] = value;
        return answer({{"id_token", m_key.Sign({{"kid", keyId}}, payload)}, {"access_token", "access 7"}});
    }
    const std::scoped_lock lock(silence, m_mutex); // "/auth/revoke"
    m_revoked.insert(form["token"]);
    m_wake.notify_all();
    return answer({});
}

std::string FakeAppleServer::GetAddress() const
{
    return fmt::format("https://127.0.0.1:{}", m_server.GetPort());
}

void FakeAppleServer::WaitForRevoked(const std::string& accessToken)
{
    std::unique_lock lock(m_mutex);
    m_wake.wait(lock, [&] { return m_revoked.contains(accessToken); });
}

std::string FakeAppleServer::Visit(const std::string& page)
{
    WebForm asked = ReadForm(page.substr(page.find('?') + 1));
    WebForm answer{{"state", asked["state"]}};
    if (refuses) {
        answer["error"] = "user_cancelled_authorize";
    } else {
        answer["code"] = fmt::format("code {}", m_codes.size());
        m_codes[answer["code"]] = asked["nonce"];
    }
    return RequestWebBlocking(
               {.url = asked["redirect_uri"], .body = WriteForm(answer), .caFile = m_serviceCertificate.string()})
        .body;
}

std::string FakeAppleServer::GoOn(const std::string& shown)
{
    std::smatch found;
    if (!std::regex_search(shown, found, std::regex(R"re(action="([^"]*)")re")))
        return "";
    WebForm form;
    const std::regex field(R"re(name="([^"]*)" value="([^"]*)")re");
    for (std::sregex_iterator next(shown.begin(), shown.end(), field), end; next != end; ++next)
        form[(*next)[1]] = (*next)[2];
    return RequestWebBlocking({.url = found[1], .body = WriteForm(form)}).body;
}

} // namespace lantern
