// Requests against a server of our own on this machine.
#include "engine/web/WebRequest.h"

#include <arpa/inet.h>
#include <csignal>
#include <gtest/gtest.h>
#include <openssl/rsa.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace lantern {
namespace {

// Answers one request with `answer` and keeps the request. With TLS its certificate is self-signed.
class Server
{
public:
    Server(std::string answer, bool secure = false) : m_socket(socket(AF_INET, SOCK_STREAM, 0))
    {
        std::signal(SIGPIPE, SIG_IGN); // writing to a closed connection returns an error instead
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t length = sizeof(address);
        bind(m_socket, reinterpret_cast<sockaddr*>(&address), length);
        listen(m_socket, 1);
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &length);
        m_port = ntohs(address.sin_port);
        m_thread = std::thread([this, answer = std::move(answer), secure] {
            const int client = accept(m_socket, nullptr, nullptr);
            if (secure)
                ShakeHands(client);
            else
                Answer(client, answer);
            close(client);
        });
    }
    ~Server()
    {
        m_thread.join();
        close(m_socket);
    }
    int GetPort() const { return m_port; }
    std::string asked;

private:
    void Answer(int client, const std::string& answer)
    {
        char buffer[4096];
        asked.assign(buffer, static_cast<size_t>(read(client, buffer, sizeof(buffer))));
        EXPECT_EQ(write(client, answer.data(), answer.size()), static_cast<ssize_t>(answer.size()));
    }
    static void ShakeHands(int client)
    {
        EVP_PKEY* key = EVP_RSA_gen(2048);
        X509* certificate = X509_new();
        X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
        X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC,
                                   reinterpret_cast<const unsigned char*>("localhost"), -1, -1, 0);
        X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
        X509_set_pubkey(certificate, key);
        X509_sign(certificate, key, EVP_sha256());
        SSL_CTX* context = SSL_CTX_new(TLS_server_method());
        SSL_CTX_use_certificate(context, certificate);
        SSL_CTX_use_PrivateKey(context, key);
        SSL* connection = SSL_new(context);
        SSL_set_fd(connection, client);
        SSL_accept(connection);
        SSL_free(connection);
        SSL_CTX_free(context);
        X509_free(certificate);
        EVP_PKEY_free(key);
    }

    int m_socket;
    int m_port = 0;
    std::thread m_thread;
};

WebResponse Request(WebRequest request)
{
    Task<WebResponse> task = RequestWeb(std::move(request));
    while (!task.IsDone()) {
        Scheduler::Get().WaitForWork();
        Scheduler::Get().Tick(0, 0);
    }
    return task.Result();
}

std::string Address(const Server& server, const char* scheme = "http")
{
    return std::string(scheme) + "://localhost:" + std::to_string(server.GetPort()) + "/time";
}

TEST(WebRequestTest, GetsAndSends)
{
    Server server("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello");
    const WebResponse answer = Request({.url = Address(server), .headers = {"X-Key: 1"}, .body = "a=b"});
    EXPECT_EQ(answer.error, "");
    EXPECT_EQ(answer.body, "hello");
    EXPECT_EQ(answer.host, "localhost");
    EXPECT_TRUE(server.asked.starts_with("POST /time ")) << server.asked;
    EXPECT_NE(server.asked.find("X-Key: 1"), std::string::npos);
    EXPECT_TRUE(server.asked.ends_with("a=b"));
}

TEST(WebRequestTest, TellsWhatFailed)
{
    Server server("HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\ngone");
    const WebResponse missing = Request({.url = Address(server)});
    EXPECT_EQ(missing.error, "HTTP status 404");
    EXPECT_EQ(missing.body, "gone");
    EXPECT_EQ(Request({.url = "http://localhost:1/"}).error, "Cannot connect to destination host");
    EXPECT_EQ(Request({.url = "http://nowhere.invalid/"}).error, "Cannot resolve destination host");
    EXPECT_NE(Request({.url = "file:///etc/hostname"}).error, "");
}

TEST(WebRequestTest, UntrustedCertificateIsRejected)
{
    Server server("", true);
    const WebResponse answer = Request({.url = Address(server, "https")});
    EXPECT_NE(answer.error.find("certificate"), std::string::npos) << answer.error;
}

} // namespace
} // namespace lantern
