#include "net/WatchStream.h"

#include "engine/documents/DocumentText.h"
#include "net/ServiceLink.h"

namespace lantern {

namespace {

std::string GetKey(const DocumentReference& document)
{
    return document.collection + '\0' + document.id;
}

} // namespace

WatchStream::WatchStream(wire::World::Stub& service, const std::string& session, const std::string& written)
{
    ServiceLink::AddEntries(m_context, session, written);
    service.async()->Watch(&m_context, this);
    AddHold(); // writes come from the store's thread
    StartRead(&m_news);
    StartCall();
}

WatchStream::~WatchStream()
{
    m_context.TryCancel();
    std::unique_lock lock(m_mutex);
    m_done.wait(lock, [this] { return m_isDone; });
}

void WatchStream::Watch(const DocumentReference& document)
{
    std::lock_guard lock(m_mutex);
    if (m_isOver || !m_watched.try_emplace(GetKey(document)).second)
        return;
    WriteWire(document, m_asking.emplace_back());
    if (m_asking.size() == 1)
        StartWrite(&m_asking.front());
}

std::optional<WatchStream::State> WatchStream::FindNews(const DocumentReference& document,
                                                        const std::optional<DocumentVersion>& seen) const
{
    std::lock_guard lock(m_mutex);
    const auto found = m_watched.find(GetKey(document));
    if (found == m_watched.end() || !found->second || seen == found->second->version)
        return std::nullopt;
    return found->second;
}

void WatchStream::OnReadDone(bool ok)
{
    if (!ok) {
        {
            std::lock_guard lock(m_mutex);
            m_isOver = true; // nothing is written from here on
        }
        m_hasNews = true;
        RemoveHold();
        return;
    }
    try {
        Document fields = ReadFields(m_news.fields());
        std::lock_guard lock(m_mutex);
        std::optional<State>& state = m_watched[GetKey(ReadWire(m_news.document()))];
        if (!m_news.has_before())
            state = State{ReadWire(m_news.version()), std::move(fields)};
        else if (state && state->version == ReadWire(m_news.before()))
            Merge(state->fields, fields), state->version = ReadWire(m_news.version());
        else
            throw StoreError("changes of an unknown state");
    } catch (const std::exception&) { // the next stream begins with everything
        m_context.TryCancel();
    }
    m_hasNews = true;
    StartRead(&m_news);
}

void WatchStream::OnWriteDone(bool ok)
{
    std::lock_guard lock(m_mutex);
    m_asking.pop_front();
    if (ok && !m_isOver && !m_asking.empty())
        StartWrite(&m_asking.front());
}

void WatchStream::OnDone(const grpc::Status& status)
{
    m_isOfOlderWorld = status.error_code() == grpc::StatusCode::ABORTED;
    std::lock_guard lock(m_mutex);
    m_isDone = true;
    m_done.notify_one();
}

} // namespace lantern
