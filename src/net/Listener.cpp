#include "net/Listener.h"

#include <utility>

namespace lantern {

namespace {

constexpr int MostDocuments = 64;    // a game listens to five or so
constexpr size_t LongestName = 200;  // of a document; the service keeps it as long as somebody listens
constexpr size_t LongestQueue = 200; // whoever takes nothing begins anew, with the newest state

} // namespace

std::shared_ptr<Listener> Listener::Open(Ask ask, std::function<void()> onEnd)
{
    const std::shared_ptr<Listener> listener(new Listener);
    listener->m_ask = std::move(ask);
    listener->m_onEnd = std::move(onEnd);
    listener->m_self = listener;
    return listener;
}

void Listener::Begin(std::string user)
{
    std::lock_guard lock(m_mutex);
    m_user = std::move(user);
    if (!m_isOver) // nothing may be started after its end
        StartRead(&m_asked);
}

void Listener::Send(std::shared_ptr<const grpc::ByteBuffer> news)
{
    std::unique_lock lock(m_mutex);
    if (m_isOver)
        return;
    if (m_news.size() >= LongestQueue) {
        lock.unlock();
        return End({grpc::StatusCode::UNAVAILABLE, "this game is too slow to listen"});
    }
    m_news.push_back(std::move(news));
    if (m_news.size() == 1)
        StartWrite(m_news.front().get());
}

void Listener::End(const grpc::Status& status)
{
    std::lock_guard lock(m_mutex);
    if (!m_isOver.exchange(true))
        Finish(status);
}

void Listener::OnReadDone(bool ok)
{
    if (!ok)
        return End(grpc::Status::OK);
    wire::Document asked;
    if (++m_askedCount > MostDocuments || m_asked.Length() > LongestName || !Unpack(m_asked, asked))
        return End({grpc::StatusCode::PERMISSION_DENIED, "nobody listens to so much"});
    m_ask(m_self, ReadWire(asked));
    StartRead(&m_asked);
}

void Listener::OnWriteDone(bool)
{
    std::lock_guard lock(m_mutex);
    m_news.pop_front();
    if (!m_news.empty() && !m_isOver)
        StartWrite(m_news.front().get());
}

void Listener::OnDone()
{
    m_onEnd();
    const auto last = std::exchange(m_self, nullptr);
}

} // namespace lantern
