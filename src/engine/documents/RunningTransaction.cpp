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

// --- its beginning and its end ---

void RunningTransaction::Begin(size_t mostRead)
{
    m_known.clear();
    BeginWithKnown(mostRead);
}

void RunningTransaction::BeginWithKnown(size_t mostRead)
{
    m_changes.clear();
    m_changePlaces.clear();
    m_versions.clear();
    m_raised.clear();
    m_unwritten.clear();
    m_sizes.Begin();
    m_rows.AllowReading(mostRead);

    std::vector<DocumentReference> documents;
    for (const auto& [document, known] : m_known)
        documents.push_back(document);
    GetVersions(documents);
    std::erase_if(m_known, [&](const auto& known) { return known.second.stored.version != m_versions[known.first]; });
}

void RunningTransaction::ReadAhead(const ExpectedWrite& expected)
{
    constexpr size_t mostVersions = 16; // else they come by themselves
    std::vector<std::string> fields = expected.fields;
    std::ranges::sort(fields);
    fields.erase(std::ranges::unique(fields).begin(), fields.end());
    if (fields.size() > MostListed)
        fields.clear();
    std::vector<DocumentReference> documents = expected.written;
    if (documents.size() + expected.read.size() <= mostVersions)
        documents.insert(documents.end(), expected.read.begin(), expected.read.end());
    ReadMissing(m_known, documents, fields);
}

void RunningTransaction::LearnSizes(const std::vector<DocumentReference>& documents)
{
    for (const DocumentVersion& version : GetVersions(documents))
        if (version.document != 0)
            m_sizes.Learn(version);
}

void RunningTransaction::Finish(bool isTalk)
{
    WriteFields();
    for (const int64_t document : m_raised) {
        m_rows.RaiseVersion(document);
        if (isTalk)
            m_rows.RemoveOrphans(document); // the channel may have been deleted meanwhile
    }
}

void RunningTransaction::RememberSizes()
{
    for (const DocumentChange& change : m_changes)
        m_sizes.Remember(m_versions[change.document]);
}

// --- reading ---

DocumentSnapshot RunningTransaction::Get(const DocumentReference& document, const std::vector<std::string>& fields)
{
    return std::move(GetAll({document}, fields).front());
}

std::vector<DocumentSnapshot> RunningTransaction::GetAll(const std::vector<DocumentReference>& documents,
                                                         const std::vector<std::string>& fields)
{
    ByDocument found;
    ReadMissing(found, documents, fields);
    std::vector<DocumentSnapshot> snapshots;
    for (const DocumentReference& document : documents) {
        StoredDocument& stored = found.at(document).stored;
        if (documents.size() == found.size()) {
            snapshots.push_back(std::move(stored.snapshot));
            continue;
        }
        for (const auto& [name, bytes] : stored.bytes) // a document that is asked for twice counts twice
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

// Adds those that aren't among the known ones.
void RunningTransaction::ReadMissing(ByDocument& known, std::span<const DocumentReference> documents,
                                     const std::vector<std::string>& fields)
{
    WriteFields();
    std::vector<DocumentReference> missing;
    for (const DocumentReference& document : documents) {
        if (!known.try_emplace(document, Known{MakeMissing(document)}).second)
            continue;
        NoteVersion(document, {}); // there is none, unless it is found
        missing.push_back(document);
    }
    for (StoredDocument& stored : m_rows.Read(missing, fields)) {
        const DocumentReference document = stored.GetReference();
        NoteVersion(document, stored.version);
        known[document] = {std::move(stored), fields};
    }
}

bool RunningTransaction::Known::Has(const std::vector<std::string>& wanted) const
{
    return fields.empty() || (!wanted.empty() && std::ranges::includes(fields, wanted));
}

// With these fields at least, which come in ascending order; none means all.
RunningTransaction::Known& RunningTransaction::ReadForChange(const DocumentReference& document,
                                                             const std::vector<std::string>& fields)
{
    if (const auto known = m_known.find(document); known != m_known.end()) {
        if (known->second.Has(fields))
            return known->second;
        WriteFields(); // to be read with the others
        m_known.erase(known);
    }
    ReadMissing(m_known, {&document, 1}, fields);
    Known& known = m_known.at(document);
    known.isFoundAsRead = !FindChange(document);
    return known;
}

// What it has read or written already isn't asked for again.
std::vector<DocumentVersion> RunningTransaction::GetVersions(const std::vector<DocumentReference>& documents)
{
    std::vector<DocumentReference> unknown;
    for (const DocumentReference& document : documents)
        if (m_versions.try_emplace(document).second)
            unknown.push_back(document);
    for (const auto& [document, version] : m_rows.ReadVersions(unknown))
        NoteVersion(document, version);
    std::vector<DocumentVersion> versions;
    for (const DocumentReference& document : documents)
        versions.push_back(m_versions[document]);
    return versions;
}

void RunningTransaction::NoteVersion(const DocumentReference& document, DocumentVersion version)
{
    version.change += m_raised.contains(version.document);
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
    if (fields.Size() <= MostListed) // else all are read
        for (const auto& [name, value] : fields)
            names.push_back(name);
    Known& known = ReadForChange(document, names);
    StoredDocument& stored = known.stored;
    const bool existed = stored.snapshot.exists;
    if (existed) {
        if (!FindChange(document))
            m_sizes.CountFrom(stored.version);
    } else {
        if (!HasContent(fields))
            return;
        stored.version = m_rows.Make(document);
        stored.snapshot.exists = true;
        m_sizes.CountFromNothing(stored.version.document);
        NoteVersion(document, stored.version);
        NoteChange(document, existed, true);
    }
    bool changed = false;
    for (const auto& [name, value] : fields)
        changed |= ChangeField(document, known, name, value);
    if (changed && existed) {
        m_raised.insert(stored.version.document);
        NoteVersion(document, stored.version);
        Shorten(document, stored.version);
    }
}

// Returns whether it changed. Fields that this transaction has changed before are read from its changes.
bool RunningTransaction::ChangeField(const DocumentReference& document, Known& known, const std::string& name,
                                     const Value& written)
{
    StoredDocument& stored = known.stored;
    const bool isUnreadable = std::ranges::count(stored.unreadable, name) != 0;
    if (isUnreadable) {
        if (written.As<Document>()) // merging would lose the rest of the map, which operators may still repair
            throw ValueUnreadable("an unreadable map can't be changed");
        std::erase(stored.unreadable, name);
        known.isFoundAsRead = false;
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
        change = &NoteChange(document, true, true);
        if (before)
            change->before.Set(name, std::move(*before));
        change->after.Add(std::move(after));
    }
    m_unwritten[document].insert(name);
    return true;
}

// Deletes the oldest fields of append-only documents now and then.
void RunningTransaction::Shorten(const DocumentReference& document, DocumentVersion version)
{
    constexpr int64_t every = 16; // changes
    if (version.change % every != 0)
        return;
    const AppendOnlyRule* rule = FindAppendOnlyRule(document);
    if (!rule)
        return;
    WriteFields();
    m_known.erase(document);
    m_rows.KeepLast(version.document, rule->kept);
    m_sizes.Forget(version.document);
}

const AppendOnlyRule* RunningTransaction::FindAppendOnlyRule(const DocumentReference& document) const
{
    const auto rule =
        std::ranges::find_if(m_appendOnlyRules, [&](const auto& one) { return Matches(one.documents, document); });
    return rule == m_appendOnlyRules.end() ? nullptr : &*rule;
}

void RunningTransaction::Remove(const DocumentReference& document)
{
    Known& known = ReadForChange(document, {});
    StoredDocument& stored = known.stored;
    if (!stored.snapshot.exists)
        return;
    DocumentChange& change = NoteChange(document, true, false);
    for (auto& [name, value] : stored.snapshot.data) {
        if (!change.before.Has(name) && !change.after.Has(name))
            change.before.Set(name, std::move(value));
        MarkAccount(document, name);
    }
    change.after.Clear();
    m_unwritten.erase(document);
    m_search.Remove(stored.version.document);
    m_rows.Remove(stored.version.document);
    NoteVersion(document, {});
    known = {.stored = MakeMissing(document), .isFoundAsRead = false};
}

// A field that has changed several times is written once: before a query, or at the end.
void RunningTransaction::WriteFields()
{
    for (const auto& [document, names] : std::exchange(m_unwritten, {})) {
        Known& known = m_known.at(document);
        const DocumentChange& change = *FindChange(document);
        const int64_t id = known.stored.version.document;
        for (const std::string& name : names) {
            m_sizes.Grow(id, m_rows.WriteField(known.stored, name, change.after.Find(name)));
            m_search.Update(id, change, name, known.isFoundAsRead);
            MarkAccount(document, name);
        }
        known.isFoundAsRead = false;
    }
}

void RunningTransaction::MarkAccount(const DocumentReference& document, std::string_view field)
{
    for (const DocumentIndex& mark : m_accountBlockFields)
        if (Matches(mark.collection, document.collection) && mark.path == field)
            AccountTables::FlagAccount(m_sql, document.id);
}

DocumentChange* RunningTransaction::FindChange(const DocumentReference& document)
{
    const auto place = m_changePlaces.find(document);
    return place == m_changePlaces.end() ? nullptr : &m_changes[place->second];
}

// The one note on this document in this transaction.
DocumentChange& RunningTransaction::NoteChange(const DocumentReference& document, bool existed, bool exists)
{
    const auto [place, isNew] = m_changePlaces.try_emplace(document, m_changes.size());
    if (isNew)
        m_changes.push_back({document, existed, exists, {}, {}});
    DocumentChange& change = m_changes[place->second];
    change.exists = exists;
    return change;
}

} // namespace lantern
