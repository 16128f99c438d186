#include "net/CallHandlers.h"

#include "engine/device/Crypto.h"
#include "engine/documents/DocumentJson.h"
#include "net/Outcome.h"
#include "net/Wire.h"

#include <algorithm>
#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/wire_format_lite.h>
#include <utility>

namespace lantern {

namespace {

constexpr size_t MaxTokenLength = 64;    // letters
constexpr size_t MaxClientIdLength = 64; // of the client's id in commits, which is stored

void CheckCount(int count, int max = MaxNamesPerCall)
{
    if (count > max)
        throw AccessDenied("too many items in one request");
}

// An empty field takes two bytes in the request, and forty times as much once it is parsed.
void CheckFieldCount(const std::string& request)
{
    google::protobuf::io::CodedInputStream fields(reinterpret_cast<const uint8_t*>(request.data()),
                                                  static_cast<int>(request.size()));
    int count = 0;
    for (uint32_t tag; (tag = fields.ReadTag()) != 0;) {
        CheckCount(++count, 2 * MaxNamesPerCall);
        if (!google::protobuf::internal::WireFormatLite::SkipField(&fields, tag))
            return; // malformed
    }
}

void WriteSnapshot(const DocumentSnapshot& read, const DocumentVersion& version, wire::Snapshot& answer)
{
    ToWire(version, *answer.mutable_version());
    answer.set_fields(WriteFields(read.data));
    answer.set_lacks_fields(!read.isWhole);
}

// Thrown when a commit has read outdated documents. Rolls everything back, the commit's number included.
struct ReadsOutdated
{
};

} // namespace

template <class Request, class Answer>
void CallHandlers::Register(const Call<Request, Answer>& call,
                            void (CallHandlers::*answer)(DatabaseWorld&, ClientSession&, const Request&, Answer&),
                            bool isSignIn)
{
    m_handlers[call.kind] = {call.name, isSignIn,
                             [=, this](DatabaseWorld& world, ClientSession& session, const std::string& text) {
                                 CheckFieldCount(text);
                                 Request request;
                                 if (!request.ParseFromString(text))
                                     throw ValueUnreadable("malformed request");
                                 Answer content;
                                 (this->*answer)(world, session, request, content);
                                 return content.SerializeAsString();
                             }};
}

CallHandlers::CallHandlers(const ServiceSettings& settings, Admission& admission, Subscriptions& subscriptions)
    : m_settings(settings),
      m_process(ToHex(RandomBytes(8))),
      m_admission(admission),
      m_subscriptions(subscriptions)
{
    Register(Calls::Begin, &CallHandlers::Begin);
    Register(Calls::Get, &CallHandlers::Get);
    Register(Calls::GetAll, &CallHandlers::GetAll);
    Register(Calls::Query, &CallHandlers::Query);
    Register(Calls::Commit, &CallHandlers::Commit);
    Register(Calls::Watch, &CallHandlers::Watch);
    Register(Calls::FindUser, &CallHandlers::FindUser);
    Register(Calls::Challenge, &CallHandlers::Challenge);
    Register(Calls::SignIn, &CallHandlers::SignIn, true);
    Register(Calls::Link, &CallHandlers::Link, true);
    Register(Calls::SignOut, &CallHandlers::SignOut);
    Register(Calls::GetWebPage, &CallHandlers::GetWebPage);
    Register(Calls::FindWebSignInResult, &CallHandlers::FindWebSignInResult);
    Register(Calls::RevokeConsent, &CallHandlers::RevokeConsent, true);
}

const CallHandlers::CallHandler& CallHandlers::Find(const ClientSession& session, uint32_t kind) const
{
    const auto handler = m_handlers.find(kind);
    if (handler == m_handlers.end())
        throw OtherVersion("the server is too old for this client");
    if (!session.hasBegun && kind != Calls::Begin.kind)
        throw OtherVersion("the handshake is missing");
    return handler->second;
}

// Refuses a session whose last write the world lacks, because it was restored from a backup. That needs all services
// to be stopped, so only clients that come from another process are checked.
void CallHandlers::Begin(DatabaseWorld& world, ClientSession& session, const wire::Handshake& handshake,
                         wire::HandshakeAnswer& answer)
{
    if (handshake.protocol() != WireProtocol)
        throw OtherVersion(handshake.protocol() < WireProtocol ? "the client is too old for this server"
                                                               : "the server is too old for this client");
    const std::string& token = handshake.session();
    if (session.IsAuthenticated() || token.size() > MaxTokenLength)
        throw SessionOver("invalid session");
    if (!token.empty() && handshake.written() != 0 && handshake.process() != m_process &&
        !world.HasWritten(token, UtcTime(std::chrono::milliseconds(handshake.written()))))
        throw WorldRolledBack("the world was restored from an older backup");
    session.hasBegun = true;
    answer.set_process(m_process);
    if (const std::string user = world.FindUser(token); !user.empty()) {
        m_admission.SetSession(session, token, user);
        answer.set_user_id(user);
    }
}

// --- documents ---

void CallHandlers::Get(DatabaseWorld& world, ClientSession& session, const wire::GetRequest& request,
                       wire::Snapshot& answer)
{
    CheckCount(request.fields_size());
    const DocumentReference document = FromWire(request.document());
    const auto get = [&](DocumentReader& documents) {
        const auto read = documents.Get(document, {request.fields().begin(), request.fields().end()});
        WriteSnapshot(read, world.GetVersion(document), answer);
    };
    world.Read(session.sessionToken, get, MaxAnswerBytes);
}

void CallHandlers::GetAll(DatabaseWorld& world, ClientSession& session, const wire::GetAllRequest& request,
                          wire::Snapshots& answer)
{
    CheckCount(request.documents_size(), static_cast<int>(MaxDocumentsPerRead));
    CheckCount(request.fields_size());
    const std::vector<std::string> fields(request.fields().begin(), request.fields().end());
    std::vector<DocumentReference> named;
    for (const wire::Document& document : request.documents())
        named.push_back(FromWire(document));
    const auto getAll = [&](DocumentReader& documents) {
        answer.Clear();
        const std::vector<DocumentSnapshot> read = documents.GetAll(named, fields);
        for (size_t i = 0; i < named.size(); ++i)
            WriteSnapshot(read[i], world.GetVersion(named[i]), *answer.add_found());
    };
    world.Read(session.sessionToken, getAll, MaxBytesPerRead);
}

void CallHandlers::Query(DatabaseWorld& world, ClientSession& session, const wire::QueryRequest& request,
                         wire::Snapshots& answer)
{
    CheckCount(request.fields_size());
    const DocumentQuery query = FromWire(request);
    const auto find = [&](DocumentReader& documents) {
        answer.Clear();
        for (const DocumentSnapshot& found : documents.Query(query)) {
            wire::Snapshot& snapshot = *answer.add_found();
            snapshot.mutable_document()->set_id(found.id);
            snapshot.set_fields(WriteFields(found.data));
        }
    };
    world.Read(session.sessionToken, find, MaxAnswerBytes);
}

void CallHandlers::Commit(DatabaseWorld& world, ClientSession& session, const wire::CommitRequest& request,
                          wire::CommitAnswer& answer)
{
    CheckCount(request.read_size());
    CheckCount(request.writes_size(), MaxWritesPerCommit);
    if (request.game().size() > MaxClientIdLength)
        throw AccessDenied("the client's id is too long");
    ExpectedWrite expected{.maxBytesRead = MaxBytesReadPerCommit};
    for (const wire::Snapshot& read : request.read())
        expected.read.push_back(FromWire(read.document()));
    const auto check = [&] {
        answer.Clear();
        const std::vector<DocumentVersion> versions = world.GetVersions(expected.read);
        for (int i = 0; i < request.read_size(); ++i)
            if (versions[i] != FromWire(request.read(i).version()))
                *answer.add_outdated() = request.read(i).document();
        return answer.outdated().empty();
    };
    if (request.writes().empty())
        return world.Read(session.sessionToken, [&](DocumentReader&) { check(); }, 0);
    std::vector<Document> changes; // parsed before the transaction locks anything
    int chatMessages = 0;          // removing a channel is none
    for (const wire::Change& change : request.writes()) {
        expected.written.push_back(FromWire(change.document()));
        world.CheckSize(expected.written.back(), change.fields().size());
        chatMessages += !change.removes() && world.IsAppendOnly(expected.written.back());
        changes.push_back(change.removes() ? Document() : ReadFields(change.fields()));
        CheckCount(static_cast<int>(changes.back().Size()));
        for (const auto& [name, value] : changes.back())
            expected.fields.push_back(name);
    }
    if (std::ranges::any_of(request.writes(), &wire::Change::removes))
        expected.fields.clear(); // documents to be removed are read with all fields
    const auto write = [&](DocumentTransaction& documents) {
        // In a busy channel others always write meanwhile. That is no conflict, unless it is the same message.
        const auto isOtherMessage = [&](const wire::Document& outdated) {
            const auto channel = std::ranges::find(expected.written, FromWire(outdated));
            return channel != expected.written.end() && world.IsAppendOnly(*channel) &&
                   documents.Get(*channel, expected.fields).data.IsEmpty();
        };
        if (!check() && !std::ranges::all_of(answer.outdated(), isOtherMessage))
            throw ReadsOutdated();
        answer.clear_outdated();
        for (; chatMessages > 0; --chatMessages) // counted once, though the database may repeat the transaction
            m_admission.CheckChatMessage(session);
        for (int i = 0; i < request.writes_size(); ++i)
            if (request.writes(i).removes())
                documents.Remove(expected.written[i]);
            else
                documents.Merge(expected.written[i], changes[i]);
        const std::vector<DocumentVersion> versions = world.GetVersions(expected.written);
        for (int i = 0; i < request.writes_size(); ++i) {
            if (request.writes(i).removes())
                continue;
            wire::Snapshot& written = *answer.add_written();
            *written.mutable_document() = request.writes(i).document();
            ToWire(versions[i], *written.mutable_version());
        }
    };
    try {
        const bool isNew = world.Write(session.sessionToken, write,
                                       request.outlives_power_cut() ? Durability::PowerCut : Durability::ProcessEnd,
                                       expected, IdempotencyKey{request.game(), request.number()});
        if (!isNew) // it was written before, and an attempt may have begun to answer
            answer.Clear();
        if (world.HasUpdates())
            m_subscriptions.NotifyChange();
    } catch (const ReadsOutdated&) { // the answer lists the documents
        ++m_conflicts;
    }
}

void CallHandlers::Watch(DatabaseWorld& world, ClientSession& session, const wire::Document& document, wire::Nothing&)
{
    if (!session.subscriber)
        session.subscriber = m_subscriptions.AddSubscriber(session.connection, session.sessionToken,
                                                           world.FindUser(session.sessionToken));
    m_subscriptions.Subscribe(session.subscriber, FromWire(document));
}

// --- accounts ---

void CallHandlers::FindUser(DatabaseWorld& world, ClientSession& session, const wire::Nothing&, wire::Session& answer)
{
    answer.set_user_id(world.FindUser(session.sessionToken));
}

void CallHandlers::Challenge(DatabaseWorld&, ClientSession&, const wire::Nothing&, wire::ChallengeAnswer& answer)
{
    answer.set_challenge(m_admission.MakeChallenge());
}

void CallHandlers::SignIn(DatabaseWorld& world, ClientSession& session, const wire::Credential& request,
                          wire::Session& answer)
{
    if (session.IsAuthenticated())
        throw AccessDenied("already signed in on this connection");
    bool isAllowed = false; // the database may repeat the transaction
    world.UseAccounts([&](AccountRegister& accounts) {
        answer.Clear();
        if (const auto opened = accounts.SignIn(FromWire(request))) {
            isAllowed = isAllowed || !opened->isNew || m_admission.MayCreateAccount(session);
            if (!isAllowed) // rolls the new account back
                throw AccountLimitReached("too many new accounts from this address today");
            answer.set_user_id(opened->userId);
            answer.set_token(opened->token);
        }
    });
    if (answer.token().empty())
        return;
    m_admission.SetSession(session, answer.token(), answer.user_id());
    session.subscriber.reset();
}

void CallHandlers::Link(DatabaseWorld& world, ClientSession& session, const wire::Credential& request,
                        wire::LinkAnswer& answer)
{
    world.UseAccounts([&](AccountRegister& accounts) {
        answer.set_result(static_cast<int>(accounts.Link(session.sessionToken, FromWire(request))));
    });
}

void CallHandlers::SignOut(DatabaseWorld& world, ClientSession& session, const wire::Nothing&, wire::Nothing&)
{
    world.UseAccounts([&](AccountRegister& accounts) { accounts.SignOut(session.sessionToken); });
    if (session.IsAuthenticated())
        m_subscriptions.SignOut(session.sessionToken);
}

void CallHandlers::GetWebPage(DatabaseWorld&, ClientSession&, const wire::WebSignInRequest& request,
                              wire::WebSignInAnswer& answer)
{
    if (m_settings.getWebPage)
        answer.set_text(m_settings.getWebPage(request.text(), static_cast<uint16_t>(request.port())));
}

void CallHandlers::FindWebSignInResult(DatabaseWorld& world, ClientSession&, const wire::WebSignInRequest& request,
                                       wire::WebSignInAnswer& answer)
{
    world.UseAccounts([&](AccountRegister& accounts) {
        const WebSignInResult result = accounts.FindWebSignInResult(request.text());
        answer.set_state(result.state);
        answer.set_text(result.accessToken);
    });
}

void CallHandlers::RevokeConsent(DatabaseWorld&, ClientSession&, const wire::WebSignInRequest& request,
                                 wire::WebSignInAnswer&)
{
    if (m_settings.revokeConsent)
        m_settings.revokeConsent(request.text());
}

} // namespace lantern
