#include "net/RemoteWorld.h"

#include "engine/device/Crypto.h"
#include "engine/documents/DocumentJson.h"
#include "net/KeyProof.h"
#include "net/ServiceClient.h"

#include <algorithm>
#include <map>
#include <set>

namespace lantern {

namespace {

constexpr size_t MaxCachedDocuments = 30;
constexpr size_t MinPatchedBytes = 1024; // of larger documents, only the difference to the last save is sent

// A document, or some of its fields, as last read or written.
struct CachedDocument
{
    DocumentVersion version;
    std::vector<std::string> names; // none: all fields
    Document fields;
    bool isWhole = true;

    bool Has(const std::vector<std::string>& wanted) const
    {
        const auto isCached = [&](const std::string& name) { return std::ranges::find(names, name) != names.end(); };
        return names.empty() || (!wanted.empty() && std::ranges::all_of(wanted, isCached));
    }
};

CachedDocument ReadSnapshot(const wire::Snapshot& read, const std::vector<std::string>& fields)
{
    return {FromWire(read.version()), fields, ReadFields(read.fields()), !read.lacks_fields()};
}

class RemoteWorld : public WorldBackend
{
public:
    RemoteWorld(const WorldAddress& address, BackendStatus& status, std::chrono::seconds timeout)
        : m_identity(address.GetIdentity()),
          m_client(address, status, timeout),
          m_clientId(ToHex(RandomBytes(8)))
    {
    }

    void Read(const std::string& session, const std::function<void(DocumentReader&)>& work) override;
    void Write(const std::string& session, const std::function<void(DocumentTransaction&)>& work,
               Durability durability) override;
    void UseAccounts(const std::function<void(AccountRegister&)>& work) override;
    bool HasChanged() override { return m_client.HasUpdates(); }
    std::optional<DocumentSnapshot> ReadUpdate(const std::string& session, const DocumentReference& document,
                                               std::optional<DocumentVersion>& seen) override;
    void Maintain() override {} // the service does

private:
    class Accounts;
    class Reader;
    class Attempt;

    void SetSession(const std::string& session);
    const CachedDocument& Fetch(const DocumentReference& document, const std::vector<std::string>& fields);
    void FetchAll(const std::vector<DocumentReference>& documents, const std::vector<std::string>& fields);
    const CachedDocument& Remember(const DocumentReference& document, CachedDocument read);
    void Invalidate(const DocumentReference& document);

    const std::string m_identity;
    ServiceClient m_client;
    std::string m_session;
    const std::string m_clientId;
    int64_t m_lastCommit = 0;           // its number
    ServiceClient::Retries m_retries{}; // of the call that runs

    int m_connection = 0; // on which these documents were read
    std::map<DocumentReference, CachedDocument> m_cache;
    std::map<DocumentReference, CachedDocument> m_sent; // as this session wrote them
};

// --- reading ---

// Clears the cache after a reconnect: this player may see other things, and the world may have been restored from a
// backup. What the same session has sent stays, since a slow connection may end before it has carried a large document.
void RemoteWorld::SetSession(const std::string& session)
{
    if (std::exchange(m_session, session) != session)
        m_sent.clear();
    m_client.SetSession(session);
    const int connection = m_client.Connect();
    if (std::exchange(m_connection, connection) != connection)
        m_cache.clear();
}

const CachedDocument& RemoteWorld::Fetch(const DocumentReference& document, const std::vector<std::string>& fields)
{
    wire::GetRequest request;
    ToWire(document, *request.mutable_document());
    request.mutable_fields()->Add(fields.begin(), fields.end());
    const wire::Snapshot read = m_client.Ask(Calls::Get, request, m_retries);
    if (m_cache.size() >= MaxCachedDocuments)
        m_cache.clear();
    return Remember(document, ReadSnapshot(read, fields));
}

void RemoteWorld::FetchAll(const std::vector<DocumentReference>& documents, const std::vector<std::string>& fields)
{
    wire::GetAllRequest request;
    for (const DocumentReference& document : documents)
        ToWire(document, *request.add_documents());
    request.mutable_fields()->Add(fields.begin(), fields.end());
    const wire::Snapshots read = m_client.Ask(Calls::GetAll, request, m_retries);
    if (read.found_size() != request.documents_size())
        throw StoreError("the server answered with other documents than requested");
    if (m_cache.size() + documents.size() > MaxCachedDocuments)
        m_cache.clear();
    for (int i = 0; i < read.found_size(); ++i)
        Remember(documents[i], ReadSnapshot(read.found(i), fields));
}

const CachedDocument& RemoteWorld::Remember(const DocumentReference& document, CachedDocument read)
{
    if (const auto sent = m_sent.find(document); sent != m_sent.end() && sent->second.version != read.version)
        m_sent.erase(sent); // another client has changed it
    return m_cache[document] = std::move(read);
}

void RemoteWorld::Invalidate(const DocumentReference& document)
{
    m_cache.erase(document);
    m_sent.erase(document);
}

class RemoteWorld::Reader : public DocumentReader
{
public:
    explicit Reader(RemoteWorld& world) : m_world(world) {}

    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields) override
    {
        const CachedDocument& seen = m_world.Fetch(document, fields);
        return {document.id, seen.version.document != 0, seen.fields, seen.isWhole};
    }

    std::vector<DocumentSnapshot> Query(const DocumentQuery& query) override
    {
        wire::QueryRequest request;
        ToWire(query, request);
        std::vector<DocumentSnapshot> found;
        const wire::Snapshots answer = m_world.m_client.Ask(Calls::Query, request, m_world.m_retries);
        for (const wire::Snapshot& snapshot : answer.found())
            found.push_back({snapshot.document().id(), true, ReadFields(snapshot.fields())});
        return found;
    }

private:
    RemoteWorld& m_world;
};

void RemoteWorld::Read(const std::string& session, const std::function<void(DocumentReader&)>& work)
{
    SetSession(session);
    m_retries = ServiceClient::Retries::UntilTimeout; // the caller can try again
    Reader reader(*this);
    work(reader);
}

// --- writing ---

// What a transaction reads and writes, until it is sent.
class RemoteWorld::Attempt : public DocumentTransaction
{
public:
    explicit Attempt(RemoteWorld& world) : m_world(world) {}

    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields) override
    {
        const CachedDocument* known = FindCached(document, fields);
        const CachedDocument& seen = known ? *known : m_world.Fetch(document, fields);
        AddRead(document, seen.version);
        DocumentSnapshot snapshot{document.id, seen.version.document != 0, seen.fields, seen.isWhole};
        for (const Written& written : m_written)
            if (written.document == document)
                Apply(written.content, snapshot);
        if (fields.empty())
            return snapshot;
        Document chosen; // more may be cached
        for (const std::string& name : fields)
            if (Value* value = snapshot.data.Find(name))
                chosen.Set(name, std::move(*value));
        snapshot.data = std::move(chosen);
        return snapshot;
    }

    // Fetches all documents that aren't cached with one call.
    std::vector<DocumentSnapshot> GetAll(const std::vector<DocumentReference>& documents,
                                         const std::vector<std::string>& fields) override
    {
        std::vector<DocumentReference> unknown;
        for (const DocumentReference& document : documents)
            if (!FindCached(document, fields) && unknown.size() < MaxDocumentsPerRead)
                unknown.push_back(document);
        if (!unknown.empty())
            m_world.FetchAll(unknown, fields);
        return DocumentTransaction::GetAll(documents, fields);
    }

    std::vector<DocumentSnapshot> Query(const DocumentQuery& query) override { return Reader(m_world).Query(query); }

    void Merge(const DocumentReference& document, const Document& fields) override
    {
        wire::Change& write = *request.add_writes();
        ToWire(document, *write.mutable_document());
        const CachedDocument* known = IsWritten(document) ? nullptr : FindKnown(document);
        if (known) {
            write.set_fields(WriteFields(MakeMergePatch(known->fields, fields, false)));
            AddRead(document, known->version); // the patch fits only this version
        } else {
            write.set_fields(WriteFields(fields));
        }
        m_written.push_back({document, fields, write.fields().size() >= MinPatchedBytes});
    }

    void Remove(const DocumentReference& document) override
    {
        wire::Change& write = *request.add_writes();
        ToWire(document, *write.mutable_document());
        write.set_removes(true);
        m_written.push_back({document, std::nullopt, false});
    }

    // Updates the cache once the service has written everything.
    void HandleAnswer(const wire::CommitAnswer& answer)
    {
        for (const auto& [document, fields, isLarge] : m_written) {
            const auto read = m_world.m_cache.extract(document);
            if (!fields || answer.written().empty()) { // removed, or a repeated commit
                m_world.m_sent.erase(document);
                continue;
            }
            if (read && read.mapped().Has({}))
                m_world.m_sent[document] = std::move(read.mapped());
            if (isLarge || m_world.m_sent.contains(document))
                lantern::Merge(m_world.m_sent[document].fields, *fields);
        }
        for (const wire::Snapshot& written : answer.written())
            if (const auto sent = m_world.m_sent.find(FromWire(written.document())); sent != m_world.m_sent.end())
                sent->second.version = FromWire(written.version());
    }

    wire::CommitRequest request;

private:
    struct Written
    {
        DocumentReference document;
        std::optional<Document> content; // none: removed
        bool isLarge;
    };

    static void Apply(const std::optional<Document>& content, DocumentSnapshot& snapshot)
    {
        snapshot.exists = content && (snapshot.exists || HasContent(*content));
        if (content)
            lantern::Merge(snapshot.data, *content);
        else
            snapshot.data.Clear();
    }

    const CachedDocument* FindCached(const DocumentReference& document, const std::vector<std::string>& fields) const
    {
        const auto known = m_world.m_cache.find(document);
        return known != m_world.m_cache.end() && known->second.Has(fields) ? &known->second : nullptr;
    }

    // The document as this client last read or wrote it.
    const CachedDocument* FindKnown(const DocumentReference& document) const
    {
        if (const CachedDocument* read = FindCached(document, {}); read && read->version.document != 0)
            return read;
        const auto sent = m_world.m_sent.find(document);
        return sent == m_world.m_sent.end() ? nullptr : &sent->second;
    }

    bool IsWritten(const DocumentReference& document) const
    {
        return std::ranges::any_of(m_written, [&](const Written& written) { return written.document == document; });
    }

    void AddRead(const DocumentReference& document, const DocumentVersion& version)
    {
        if (!m_readDocuments.insert(document).second)
            return;
        wire::Snapshot& read = *request.add_read();
        ToWire(document, *read.mutable_document());
        ToWire(version, *read.mutable_version());
    }

    RemoteWorld& m_world;
    std::set<DocumentReference> m_readDocuments;
    std::vector<Written> m_written;
};

void RemoteWorld::Write(const std::string& session, const std::function<void(DocumentTransaction&)>& work,
                        Durability durability)
{
    SetSession(session);
    m_retries = ServiceClient::Retries::Endless; // also for reads, without which the write would be lost
    for (;;) {
        Attempt attempt(*this);
        work(attempt);
        if (attempt.request.writes().empty() && attempt.request.read().empty())
            return;
        // A transaction without writes is sent, too: its decisions may rest on outdated reads.
        attempt.request.set_game(m_clientId);
        attempt.request.set_number(++m_lastCommit);
        attempt.request.set_outlives_power_cut(durability == Durability::PowerCut);
        const wire::CommitAnswer answer = m_client.Ask(Calls::Commit, attempt.request, m_retries);
        for (const wire::Document& outdated : answer.outdated())
            Invalidate(FromWire(outdated));
        if (!answer.outdated().empty())
            continue;
        attempt.HandleAnswer(answer);
        if (!answer.written().empty()) // else it is a repeated commit, perhaps of long ago
            m_client.NoteWrite();
        return;
    }
}

// --- subscriptions ---

std::optional<DocumentSnapshot> RemoteWorld::ReadUpdate(const std::string& session, const DocumentReference& document,
                                                        std::optional<DocumentVersion>& seen)
{
    SetSession(session);
    auto update = m_client.GetUpdate(document, seen);
    if (!update)
        return std::nullopt;
    seen = update->version;
    return DocumentSnapshot{document.id, update->version.document != 0, std::move(update->fields)};
}

// --- accounts ---

class RemoteWorld::Accounts : public AccountRegister
{
public:
    explicit Accounts(RemoteWorld& world) : m_world(world) {}

    std::optional<Session> SignIn(const Credential& credential) override
    {
        const wire::Session session = AskAs("", Calls::SignIn, ToWire(credential));
        if (session.token().empty())
            return std::nullopt;
        m_world.m_client.HandleSignIn(session.token());
        return Session{session.user_id(), session.token()};
    }
    LinkResult Link(std::string_view session, const Credential& credential) override
    {
        const int result = AskAs(session, Calls::Link, ToWire(credential)).result();
        return static_cast<LinkResult>(std::clamp(result, 0, static_cast<int>(LinkResult::Refused)));
    }
    std::string FindUser(std::string_view session) override
    {
        return session.empty() ? std::string() : AskAs(session, Calls::FindUser).user_id();
    }
    void SignOut(std::string_view session) override
    {
        AskAs(session, Calls::SignOut);
        m_world.m_client.SetSession({});
    }
    // The secret stays on this device: see KeyProof.
    std::string IssueSignInToken(std::string_view platformSecret) override
    {
        const auto answer = m_world.m_client.Ask(Calls::Challenge, wire::Nothing());
        return MakeKeyProof(platformSecret, answer.challenge(), m_world.m_identity);
    }
    std::string GetWebPage(std::string_view nonceHash, uint16_t port) override
    {
        return AskWeb(Calls::GetWebPage, nonceHash, port).text();
    }
    WebSignInResult FindWebSignInResult(std::string_view proof) override
    {
        const wire::WebSignInAnswer answer = AskWeb(Calls::FindWebSignInResult, proof);
        return {static_cast<WebSignInResult::State>(std::clamp<int>(answer.state(), 0, WebSignInResult::Succeeded)),
                answer.text()};
    }
    void RevokeConsent(std::string_view accessToken) override { AskWeb(Calls::RevokeConsent, accessToken); }

private:
    template <class Request, class Answer>
    Answer AskAs(std::string_view session, const Call<Request, Answer>& call, const Request& request = {})
    {
        m_world.m_client.SetSession(std::string(session));
        return m_world.m_client.Ask(call, request);
    }

    wire::WebSignInAnswer AskWeb(const Call<wire::WebSignInRequest, wire::WebSignInAnswer>& call, std::string_view text,
                                 uint16_t port = 0)
    {
        wire::WebSignInRequest question;
        question.set_text(std::string(text));
        question.set_port(port);
        return m_world.m_client.Ask(call, question);
    }

    RemoteWorld& m_world;
};

void RemoteWorld::UseAccounts(const std::function<void(AccountRegister&)>& work)
{
    Accounts accounts(*this);
    work(accounts);
}

} // namespace

std::unique_ptr<WorldBackend> OpenRemoteWorld(const WorldAddress& address, BackendStatus& status,
                                              std::chrono::seconds timeout)
{
    return std::make_unique<RemoteWorld>(address, status, timeout);
}

} // namespace lantern
