#include "cloud/AppleService.h"

#include "core/AppleTokenVerifier.h"
#include "core/TextCodec.h"
#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/documents/StoreError.h"

#include <algorithm>
#include <fmt/format.h>
#include <httplib.h>
#include <mutex>
#include <nlohmann/json.hpp>
#include <thread>

namespace lantern {

namespace {

using nlohmann::json;

constexpr int PagesAtOnce = 64; // whoever is slow holds one for a while
constexpr int AnswerSeconds = 10;
constexpr std::chrono::minutes SecretLife{5};

// What the player sees in the browser once he has answered.
constexpr const char* Page = R"(<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Lanternroad</title>
<body style="margin:0;display:grid;place-content:center;height:100vh;background:#141a2e;color:#ffd98a;
font:24px sans-serif;text-align:center"><p>{}</p>)";

using Fields = std::vector<std::pair<std::string, std::string>>;

std::string WriteFields(const Fields& fields)
{
    std::string text;
    for (const auto& [name, value] : fields)
        text += fmt::format("{}{}={}", text.empty() ? "" : "&", name, httplib::detail::encode_query_param(value));
    return text;
}

std::string GetPath(const std::string& address)
{
    const size_t host = address.find("://");
    const size_t path = address.find('/', host == std::string::npos ? 0 : host + 3);
    return path == std::string::npos ? "/" : address.substr(path);
}

std::string GetText(const json& object, const char* name)
{
    const auto field = object.find(name);
    return field != object.end() && field->is_string() ? field->get<std::string>() : "";
}

} // namespace

AppleSettings ReadAppleSettings(const std::filesystem::path& file)
{
    const json values = json::parse(ReadFile(file).value_or(""), nullptr, false);
    if (!values.is_object())
        throw StoreError(fmt::format("{} can't be read, or holds no settings.", file.string()));
    const auto need = [&](const char* name) {
        std::string text = GetText(values, name);
        if (text.empty())
            throw StoreError(fmt::format("{} lacks \"{}\".", file.string(), name));
        return text;
    };
    AppleSettings settings{.clientId = need("ClientId"),
                           .teamId = need("TeamId"),
                           .keyId = need("KeyId"),
                           .keyFile = file.parent_path() / need("KeyFile"),
                           .returnAddress = need("ReturnAddress"),
                           .authorities = GetText(values, "Authorities")};
    if (const auto port = values.find("Port"); port != values.end() && port->is_number_unsigned())
        settings.port = port->get<uint16_t>();
    if (const std::string provider = GetText(values, "Provider"); !provider.empty())
        settings.provider = provider;
    if (!settings.returnAddress.starts_with("https://") || !settings.provider.starts_with("https://"))
        throw StoreError(fmt::format("{}: addresses begin with https://", file.string()));
    return settings;
}

struct AppleService::Parts
{
    Parts(AppleSettings given, const std::filesystem::path& certificate, const std::filesystem::path& key, Keep keep)
        : settings(std::move(given)),
          privateKey(ReadFile(settings.keyFile).value_or("")),
          keep(std::move(keep)),
          server(certificate.c_str(), key.c_str())
    {
        SignByCurve(privateKey, ""); // throws when it is none
        server.new_task_queue = [] { return new httplib::ThreadPool(PagesAtOnce); };
        server.set_socket_options([](socket_t socket) { // two services never share a port without knowing
            const int yes = 1;
            setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof(yes));
            const int no = 0; // on all networks, where there is more than one kind
            setsockopt(socket, IPPROTO_IPV6, IPV6_V6ONLY, &no, sizeof(no));
        });
        server.set_payload_max_length(64 << 10);
        server.set_read_timeout(AnswerSeconds);
        server.set_write_timeout(AnswerSeconds);
        server.set_keep_alive_max_count(1);
        server.Post(
            GetPath(settings.returnAddress), [this](const httplib::Request& request, httplib::Response& answer) {
                const bool isGiven = TakeAnswer(request);
                answer.set_content(fmt::format(Page, isGiven ? "You are signed in. Lanternroad goes on by itself."
                                                             : "Nobody was signed in. You can close this page."),
                                   "text/html");
            });
        if (!server.is_valid() ||
            (!server.bind_to_port("::", settings.port) && !server.bind_to_port("0.0.0.0", settings.port)))
            throw StoreError(fmt::format("Port {}, for sign-ins with Apple, can't be used.", settings.port));
        thread = std::jthread([this] { server.listen_after_bind(); });
        while (!server.is_running())
            std::this_thread::yield();
    }
    ~Parts() { server.stop(); }

    // Goes with the player to Apple's page and back. Only who has the key can make one.
    std::string MakeState(const std::string& nonceHash) const
    {
        return fmt::format("{}.{}", nonceHash, ToHex(Authenticate(privateKey, nonceHash)));
    }

    // The player's answer, or what somebody else says is one: what counts is only what Apple gives for its code.
    bool TakeAnswer(const httplib::Request& request)
    {
        const std::string state = request.get_param_value("state");
        const std::string nonceHash = state.substr(0, state.find('.'));
        if (state != MakeState(nonceHash))
            return false; // no page of ours: nothing is kept of it
        std::string subject;
        std::string accessToken;
        if (const std::string code = request.get_param_value("code"); !code.empty()) {
            try {
                std::tie(subject, accessToken) = Exchange(code, nonceHash);
            } catch (const std::exception& error) {
                LogProblem(fmt::format("A sign-in with Apple was refused: {}", error.what()));
            }
        }
        keep(nonceHash, subject, accessToken);
        return !subject.empty();
    }

    // Whom the player's answer names, and the token to take his consent back with. Throws when it isn't valid.
    std::pair<std::string, std::string> Exchange(const std::string& code, const std::string& nonceHash)
    {
        const WebAnswer answer =
            Ask("/auth/token",
                {{"grant_type", "authorization_code"}, {"code", code}, {"redirect_uri", settings.returnAddress}});
        if (!answer.error.empty())
            throw StoreError(answer.error); // without the body, which may hold tokens
        const json tokens = json::parse(answer.body, nullptr, false);
        if (!tokens.is_object())
            throw StoreError("the answer can't be read");
        const AppleTokenVerifier token(GetText(tokens, "id_token"));
        if (const std::string fault = FindFault(token); !fault.empty())
            throw StoreError(fault);
        if (token.GetClaim("nonce") != nonceHash)
            throw StoreError("the token was made for somebody else");
        return {token.GetClaim("sub"), GetText(tokens, "access_token")};
    }

    std::string FindFault(const AppleTokenVerifier& token)
    {
        if (std::string fault = token.FindFault(settings.clientId); !fault.empty())
            return fault;
        const std::lock_guard lock(mutex);
        if (!keys.contains(token.GetKeyId())) {
            const WebAnswer answer = AskWeb({.address = settings.provider + "/auth/keys",
                                             .seconds = AnswerSeconds,
                                             .authorities = settings.authorities});
            if (!answer.error.empty())
                return answer.error;
            keys = AppleTokenVerifier::SortKeys(answer.body);
        }
        return token.FindSignatureFault(keys);
    }

    // Whoever asks Apple shows that he is who the client id belongs to.
    WebAnswer Ask(const char* path, Fields fields) const
    {
        const auto now = std::chrono::floor<std::chrono::seconds>(Clock::Get().GetUtcNow()).time_since_epoch();
        const json header{{"alg", "ES256"}, {"kid", settings.keyId}};
        const json claims{{"iss", settings.teamId},
                          {"iat", now.count()},
                          {"exp", (now + SecretLife).count()},
                          {"aud", "https://appleid.apple.com"},
                          {"sub", settings.clientId}};
        const std::string text = TextCodec::Encode(header.dump()) + "." + TextCodec::Encode(claims.dump());
        fields.emplace_back("client_id", settings.clientId);
        fields.emplace_back("client_secret", text + "." + TextCodec::Encode(SignByCurve(privateKey, text)));
        return AskWeb({.address = settings.provider + path,
                       .body = WriteFields(fields),
                       .seconds = AnswerSeconds,
                       .authorities = settings.authorities});
    }

    const AppleSettings settings;
    const std::string privateKey;
    const Keep keep;
    std::mutex mutex;
    json keys = json::object(); // guarded; Apple's, by their ids
    httplib::SSLServer server;
    std::jthread thread;
};

AppleService::AppleService(AppleSettings settings, const std::filesystem::path& certificate,
                           const std::filesystem::path& key, Keep keep)
    : m_parts(std::make_unique<Parts>(std::move(settings), certificate, key, std::move(keep)))
{
}

AppleService::~AppleService() = default;

std::string AppleService::GetPage(const std::string& nonceHash) const
{
    const AppleSettings& settings = m_parts->settings;
    return fmt::format("{}/auth/authorize?{}", settings.provider,
                       WriteFields({{"client_id", settings.clientId},
                                    {"redirect_uri", settings.returnAddress},
                                    {"response_type", "code"},
                                    {"response_mode", "form_post"},
                                    {"state", m_parts->MakeState(nonceHash)},
                                    {"nonce", nonceHash}}));
}

void AppleService::TakeBack(const std::string& accessToken) const
{
    const WebAnswer answer =
        m_parts->Ask("/auth/revoke", {{"token", accessToken}, {"token_type_hint", "access_token"}});
    if (!answer.error.empty())
        LogProblem(fmt::format("Apple didn't take back a consent: {}", answer.error));
}

} // namespace lantern
