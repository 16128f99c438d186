#include "engine/documents/RunningTransaction.h"

#include "engine/documents/AccountTables.h"
#include "engine/documents/DocumentPattern.h"

#include <algorithm>
#include <utility>

namespace lantern {

static StoredDocument MakeMissing(const DocumentReference& document)
{
    return {{}, document.collection, {document.id, false, {}}};
}

RunningTransaction::RunningTransaction(Sql& sql, const WorldDefinition& world)
    : m_sql(sql),
      m_appendOnlyRules(world.appendOnlyRules),
      m_accountBlockFields(world.accountBlockFields),
      m_rows(sql),
      m_search(sql, m_rows, world),
      m_sizes(m_rows, world.cache)
{
}

// --- begin and end ---

void RunningTransaction::Clear()
{
    m_cached.clear();
    m_changes.clear();
}

void RunningTransaction::Begin(size_t maxBytesRead)
{
    Clear();
    BeginPrefetched(maxBytesRead);
}

void RunningTransaction::BeginPrefetched(size_t maxBytesRead)
{
    m_changes.clear();
    m_changeIndexes.clear();
    m_versions.clear();
    m_incremented.clear();
    m_unwritten.clear();
    m_sizes.Begin();
    m_rows.SetReadLimit(maxBytesRead);

    std::vector<DocumentReference> documents;
    for (const auto& [document, cached] : m_cached)
        documents.push_back(document);
    GetVersions(documents);
    std::erase_if(m_cached,
                  [&](const auto& cached) { return cached.second.stored.version != m_versions[cached.first]; });
}

void RunningTransaction::Prefetch(const ExpectedWrite& expected)
{
    constexpr size_t maxVersions = 16; // more are read when they are needed
    std::vector<std::string> fields = expected.fields;
    std::ranges::sort(fields);
    fields.erase(std::ranges::unique(fields).begin(), fields.end());
    if (fields.size() > MaxListLength)
        fields.clear();
    std::vector<DocumentReference> documents = expected.written;
    if (documents.size() + expected.read.size() <= maxVersions)
        documents.insert(documents.end(), expected.read.begin(), expected.read.end());
    ReadMissing(m_cached, documents, fields);
}

void RunningTransaction::CacheSizes(const std::vector<DocumentReference>& documents)
{
    for (const DocumentVersion& version : GetVersions(documents))
        if (version.document != 0)
            m_sizes.LoadIntoCache(version);
}

void RunningTransaction::Finish(bool appendsOnly)
{
    WriteFields();
    for (const int64_t document : m_incremented) {
        m_rows.IncrementVersion(document);
        if (appendsOnly)
            m_rows.DeleteOrphans(document); // the document may have been deleted meanwhile
    }
}

void RunningTransaction::UpdateCachedSizes()
{
    for (const DocumentChange& change : m_changes)
        m_sizes.UpdateCache(m_versions[change.document]);
}

// --- reading ---

DocumentSnapshot RunningTransaction::Get(const DocumentReference& document, const std::vector<std::string>& fields)
{
    return std::move(GetAll({document}, fields).front());
}

std::vector<DocumentSnapshot> RunningTransaction::GetAll(const std::vector<DocumentReference>& documents,
                                                         const std::vector<std::string>& fields)
{
    DocumentCache found;
    ReadMissing(found, documents, fields);
    std::vector<DocumentSnapshot> snapshots;
    for (const DocumentReference& document : documents) {
        StoredDocument& stored = found.at(document).stored;
        if (documents.size() == found.size()) {
            snapshots.push_back(std::move(stored.snapshot));
            continue;
        }
        for (const auto& [name, bytes] : stored.bytes) // a document that is requested twice counts twice
            m_rows.CountRead(static_cast<size_t>(bytes));
        snapshots.push_back(stored.snapshot);
    }
    return snapshots;
}

std::vector<DocumentSnapshot> RunningTransaction::Query(const DocumentQuery& query)
{
    WriteFields();
    return m_search.Find(query);
}

// Reads the documents that aren't cached yet.
void RunningTransaction::ReadMissing(DocumentCache& cached, std::span<const DocumentReference> documents,
                                     const std::vector<std::string>& fields)
{
    WriteFields();
    std::vector<DocumentReference> missing;
    for (const DocumentReference& document : documents) {
        if (!cached.try_emplace(document, CachedDocument{MakeMissing(document)}).second)
            continue;
        SetVersion(document, {}); // doesn't exist, unless it is found
        missing.push_back(document);
    }
    for (StoredDocument& stored : m_rows.Read(missing, fields)) {
        const DocumentReference document = stored.GetReference();
        SetVersion(document, stored.version);
        cached[document] = {std::move(stored), fields};
    }
}

bool RunningTransaction::CachedDocument::Has(const std::vector<std::string>& wanted) const
{
    return fields.empty() || (!wanted.empty() && std::ranges::includes(fields, wanted));
}

// With these fields at least, in ascending order; none means all.
RunningTransaction::CachedDocument& RunningTransaction::ReadForWrite(const DocumentReference& document,
                                                                     const std::vector<std::string>& fields)
{
    if (const auto cached = m_cached.find(document); cached != m_cached.end()) {
        if (cached->second.Has(fields))
            return cached->second;
        WriteFields(); // to be read with the others
        m_cached.erase(cached);
    }
    ReadMissing(m_cached, {&document, 1}, fields);
    CachedDocument& cached = m_cached.at(document);
    cached.isIndexUpToDate = !FindChange(document);
    return cached;
}

// Versions that the transaction has read or written before need no query.
std::vector<DocumentVersion> RunningTransaction::GetVersions(const std::vector<DocumentReference>& documents)
{
    std::vector<DocumentReference> unknown;
    for (const DocumentReference& document : documents)
        if (m_versions.try_emplace(document).second)
            unknown.push_back(document);
    for (const auto& [document, version] : m_rows.ReadVersions(unknown))
        SetVersion(document, version);
    std::vector<DocumentVersion> versions;
    for (const DocumentReference& document : documents)
        versions.push_back(m_versions[document]);
    return versions;
}

void RunningTransaction::SetVersion(const DocumentReference& document, DocumentVersion version)
{
    version.change += m_incremented.contains(version.document);
    m_versions[document] = version;
}

// --- changing ---

const std::vector<DocumentChange>& RunningTransaction::MeasureChanges()
{
    WriteFields();
    for (DocumentChange& change : m_changes) {
        const DocumentSizes::Size size = m_sizes.Get(m_versions[change.document].document);
        change.bytes = size.now;
        change.bytesBefore = size.before;
    }
    return m_changes;
}

size_t RunningTransaction::Measure(const std::vector<DocumentReference>& documents)
{
    WriteFields();
    return static_cast<size_t>(m_rows.Measure(documents));
}

void RunningTransaction::Merge(const DocumentReference& document, const Document& fields)
{
    if (fields.IsEmpty())
        return;
    std::vector<std::string> names;
    if (fields.Size() <= MaxListLength) // else all are read
        for (const auto& [name, value] : fields)
            names.push_back(name);
    CachedDocument& cached = ReadForWrite(document, names);
    StoredDocument& stored = cached.stored;
    const bool existed = stored.snapshot.exists;
    if (existed) {
        if (!FindChange(document))
            m_sizes.StartFromCache(stored.version);
    } else {
        if (!HasContent(fields))
            return;
        stored.version = m_rows.Create(document);
        stored.snapshot.exists = true;
        m_sizes.StartFromZero(stored.version.document);
        SetVersion(document, stored.version);
        GetOrAddChange(document, existed, true);
    }
    bool changed = false;
    for (const auto& [name, value] : fields)
        changed |= ChangeField(document, cached, name, value);
    if (changed && existed) {
        m_incremented.insert(stored.version.document);
        SetVersion(document, stored.version);
        DeleteOldFields(document, stored.version);
    }
}

// Returns whether it changed. Fields that this transaction has changed before are read from its changes.
bool RunningTransaction::ChangeField(const DocumentReference& document, CachedDocument& cached, const std::string& name,
                                     const Value& written)
{
    StoredDocument& stored = cached.stored;
    const bool isUnreadable = std::ranges::count(stored.unreadable, name) != 0;
    if (isUnreadable) {
        if (written.As<Document>()) // merging would lose the rest of the map, which operators may still repair
            throw ValueUnreadable("an unreadable map can't be changed");
        std::erase(stored.unreadable, name);
        cached.isIndexUpToDate = false;
    }
    DocumentChange* change = FindChange(document);
    if (change && (change->before.Has(name) || change->after.Has(name))) {
        if (!MergeField(change->after, name, written))
            return false;
        if (!change->after.Has(name))
            stored.snapshot.data.Erase(name);
    } else {
        Value* const before = stored.snapshot.data.Find(name);
        Document after;
        if (before)
            after.Set(name, *before);
        if (!MergeField(after, name, written) && !isUnreadable)
            return false;
        change = &GetOrAddChange(document, true, true);
        if (before)
            change->before.Set(name, std::move(*before));
        change->after.Add(std::move(after));
    }
    m_unwritten[document].insert(name);
    return true;
}

// Deletes the oldest fields of append-only documents now and then.
void RunningTransaction::DeleteOldFields(const DocumentReference& document, DocumentVersion version)
{
    constexpr int64_t interval = 16; // changes
    if (version.change % interval != 0)
        return;
    const AppendOnlyRule* rule = FindAppendOnlyRule(document);
    if (!rule)
        return;
    WriteFields();
    m_cached.erase(document);
    m_rows.DeleteAllButLast(version.document, rule->kept);
    m_sizes.Invalidate(version.document);
}

const AppendOnlyRule* RunningTransaction::FindAppendOnlyRule(const DocumentReference& document) const
{
    const auto rule =
        std::ranges::find_if(m_appendOnlyRules, [&](const auto& one) { return Matches(one.documents, document); });
    return rule == m_appendOnlyRules.end() ? nullptr : &*rule;
}

void RunningTransaction::Remove(const DocumentReference& document)
{
    CachedDocument& cached = ReadForWrite(document, {});
    StoredDocument& stored = cached.stored;
    if (!stored.snapshot.exists)
        return;
    DocumentChange& change = GetOrAddChange(document, true, false);
    for (auto& [name, value] : stored.snapshot.data) {
        if (!change.before.Has(name) && !change.after.Has(name))
            change.before.Set(name, std::move(value));
        FlagAccount(document, name);
    }
    change.after.Clear();
    m_unwritten.erase(document);
    m_search.Remove(stored.version.document);
    m_rows.Remove(stored.version.document);
    SetVersion(document, {});
    cached = {.stored = MakeMissing(document), .isIndexUpToDate = false};
}

// A field that has changed several times is written once: before a query, or at the end.
void RunningTransaction::WriteFields()
{
    for (const auto& [document, names] : std::exchange(m_unwritten, {})) {
        CachedDocument& cached = m_cached.at(document);
        const DocumentChange& change = *FindChange(document);
        const int64_t id = cached.stored.version.document;
        for (const std::string& name : names) {
            m_sizes.Grow(id, m_rows.WriteField(cached.stored, name, change.after.Find(name)));
            m_search.Update(id, change, name, cached.isIndexUpToDate);
            FlagAccount(document, name);
        }
        cached.isIndexUpToDate = false;
    }
}

void RunningTransaction::FlagAccount(const DocumentReference& document, std::string_view field)
{
    for (const DocumentIndex& blocking : m_accountBlockFields)
        if (Matches(blocking.collection, document.collection) && blocking.path == field)
            AccountTables::FlagAccount(m_sql, document.id);
}

DocumentChange* RunningTransaction::FindChange(const DocumentReference& document)
{
    const auto found = m_changeIndexes.find(document);
    return found == m_changeIndexes.end() ? nullptr : &m_changes[found->second];
}

DocumentChange& RunningTransaction::GetOrAddChange(const DocumentReference& document, bool existed, bool exists)
{
    const auto [found, isNew] = m_changeIndexes.try_emplace(document, m_changes.size());
    if (isNew)
        m_changes.push_back({document, existed, exists, {}, {}});
    DocumentChange& change = m_changes[found->second];
    change.exists = exists;
    return change;
}

} // namespace lantern
