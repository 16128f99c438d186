#include "net/SubscribedDocuments.h"

#include "engine/documents/DocumentJson.h"
#include "engine/documents/StoreError.h"

namespace lantern {

bool SubscribedDocuments::Add(const DocumentReference& document)
{
    const std::lock_guard lock(m_mutex);
    return m_documents.try_emplace(document).second;
}

void SubscribedDocuments::Remove(const DocumentReference& document)
{
    const std::lock_guard lock(m_mutex);
    m_documents.erase(document);
    mustRepeat = true;
}

void SubscribedDocuments::Clear()
{
    const std::lock_guard lock(m_mutex);
    m_documents.clear();
    m_hasUpdates = true;
}

void SubscribedDocuments::ApplyUpdate(const wire::DocumentUpdate& update)
{
    Document fields = ReadFields(update.fields());
    const std::lock_guard lock(m_mutex);
    const auto found = m_documents.find(FromWire(update.document()));
    if (found == m_documents.end()) // for a subscription from before the sign-in
        return;
    std::optional<State>& state = found->second;
    if (!update.has_before())
        state = State{FromWire(update.version()), std::move(fields)};
    else if (state && state->version == FromWire(update.before()))
        Merge(state->fields, fields), state->version = FromWire(update.version());
    else
        throw StoreError("update for an unknown version of a document");
    m_hasUpdates = true;
}

std::optional<SubscribedDocuments::State>
SubscribedDocuments::FindUpdate(const DocumentReference& document, const std::optional<DocumentVersion>& seen) const
{
    const std::lock_guard lock(m_mutex);
    const auto found = m_documents.find(document);
    if (found == m_documents.end() || !found->second || seen == found->second->version)
        return std::nullopt;
    return found->second;
}

} // namespace lantern
