#include "net/HeardDocuments.h"

#include "engine/documents/DocumentText.h"
#include "engine/documents/StoreError.h"

namespace lantern {

bool HeardDocuments::Add(const DocumentReference& document)
{
    const std::lock_guard lock(m_mutex);
    return m_documents.try_emplace(document).second;
}

void HeardDocuments::Forget(const DocumentReference& document)
{
    const std::lock_guard lock(m_mutex);
    m_documents.erase(document);
    lacksSome = true;
}

void HeardDocuments::Clear()
{
    const std::lock_guard lock(m_mutex);
    m_documents.clear();
    m_hasNews = true;
}

void HeardDocuments::Take(const wire::News& news)
{
    Document fields = ReadFields(news.fields());
    const std::lock_guard lock(m_mutex);
    const auto found = m_documents.find(ReadWire(news.document()));
    if (found == m_documents.end()) // it was told to whoever was here before
        return;
    std::optional<State>& state = found->second;
    if (!news.has_before())
        state = State{ReadWire(news.version()), std::move(fields)};
    else if (state && state->version == ReadWire(news.before()))
        Merge(state->fields, fields), state->version = ReadWire(news.version());
    else
        throw StoreError("the world tells changes of an unknown state");
    m_hasNews = true;
}

std::optional<HeardDocuments::State> HeardDocuments::FindNews(const DocumentReference& document,
                                                              const std::optional<DocumentVersion>& seen) const
{
    const std::lock_guard lock(m_mutex);
    const auto found = m_documents.find(document);
    if (found == m_documents.end() || !found->second || seen == found->second->version)
        return std::nullopt;
    return found->second;
}

} // namespace lantern
