#include "PlayedApple.h"

#include <fmt/format.h>
#include <httplib.h>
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

PlayedApple::PlayedApple(const std::filesystem::path& folder) : m_certificate(folder / "apple.pem")
{
    MakeLocalCertificate(m_certificate, folder / "apple.key");
    m_server = std::make_unique<httplib::SSLServer>(m_certificate.c_str(), (folder / "apple.key").c_str());
    m_server->set_pre_routing_handler([this](const httplib::Request&, httplib::Response& answer) {
        if (!isDown)
            return httplib::Server::HandlerResponse::Unhandled;
        answer.status = 503;
        return httplib::Server::HandlerResponse::Handled;
    });
    m_server->Get("/auth/keys", [this](const httplib::Request&, httplib::Response& answer) {
        answer.set_content(nlohmann::json{{"keys", {m_key.Publish(keyId)}}}.dump(), "application/json");
    });
    m_server->Post("/auth/token", [this](const httplib::Request& request, httplib::Response& answer) {
        const auto code = m_codes.extract(request.get_param_value("code"));
        const std::string secret = request.get_param_value("client_secret");
        if (code.empty() || std::ranges::count(secret, '.') != 2 || request.get_param_value("client_id") != "lantern") {
            answer.status = 400;
            return;
        }
        nlohmann::json payload{{"sub", "player 7"}, {"nonce", code.mapped()}};
        for (const auto& [name, value] : claims.items())
            payload[name] = value;
        answer.set_content(
            nlohmann::json{{"id_token", m_key.Sign({{"kid", keyId}}, payload)}, {"access_token", "access 7"}}.dump(),
            "application/json");
    });
    m_server->Post("/auth/revoke", [this](const httplib::Request& request, httplib::Response&) {
        const std::scoped_lock lock(silence, m_mutex);
        m_revoked.insert(request.get_param_value("token"));
        m_wake.notify_all();
    });
    m_port = m_server->bind_to_any_port("127.0.0.1");
    m_thread = std::jthread([this] { m_server->listen_after_bind(); });
    while (!m_server->is_running())
        std::this_thread::yield();
}

PlayedApple::~PlayedApple()
{
    m_server->stop();
}

std::string PlayedApple::GetAddress() const
{
    return fmt::format("https://127.0.0.1:{}", m_port);
}

void PlayedApple::WaitForRevoked(const std::string& accessToken)
{
    std::unique_lock lock(m_mutex);
    m_wake.wait(lock, [&] { return m_revoked.contains(accessToken); });
}

std::string PlayedApple::Visit(const std::string& page)
{
    httplib::Params asked;
    httplib::detail::parse_query_text(page.substr(page.find('?') + 1), asked);
    const auto get = [&](const char* name) { return asked.contains(name) ? asked.find(name)->second : std::string(); };
    httplib::Params answer{{"state", get("state")}};
    if (refuses) {
        answer.emplace("error", "user_cancelled_authorize");
    } else {
        const std::string code = fmt::format("code {}", m_codes.size());
        m_codes[code] = get("nonce");
        answer.emplace("code", code);
    }
    const std::string address = get("redirect_uri");
    const size_t path = address.find('/', 8);
    httplib::Client browser(address.substr(0, path));
    browser.enable_server_certificate_verification(false);
    const auto shown = browser.Post(address.substr(path), answer);
    return shown ? shown->body : "";
}

std::string PlayedApple::GoOn(const std::string& shown)
{
    std::smatch found;
    if (!std::regex_search(shown, found, std::regex(R"re(action="(http://[^/]+)([^"]*)")re")))
        return "";
    httplib::Client game(found[1]);
    const std::string path = found[2];
    httplib::Params form;
    const std::regex field(R"re(name="([^"]*)" value="([^"]*)")re");
    for (std::sregex_iterator next(shown.begin(), shown.end(), field), end; next != end; ++next)
        form.emplace((*next)[1], (*next)[2]);
    const auto last = game.Post(path, form);
    return last ? last->body : "";
}

} // namespace lantern
