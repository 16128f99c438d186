#include "net/WorldCalls.h"

#include "engine/device/Crypto.h"
#include "engine/documents/DocumentText.h"
#include "net/Outcome.h"
#include "net/Wire.h"

#include <algorithm>
#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/wire_format_lite.h>
#include <utility>

namespace lantern {

namespace {

constexpr size_t LongestSession = 64; // letters
constexpr size_t LongestGame = 64;    // of the mark by which a game tells its commits from others; it is stored

void CheckCount(int named, int most = MostNamed)
{
    if (named > most)
        throw AccessDenied("nobody asks for so much at once");
}

// An empty part takes two bytes on its way, and forty times as much once the request is read.
void CheckParts(const std::string& request)
{
    google::protobuf::io::CodedInputStream parts(reinterpret_cast<const uint8_t*>(request.data()),
                                                 static_cast<int>(request.size()));
    int count = 0;
    for (uint32_t part; (part = parts.ReadTag()) != 0;) {
        CheckCount(++count, 2 * MostNamed);
        if (!google::protobuf::internal::WireFormatLite::SkipField(&parts, part))
            return; // nobody can read it
    }
}

void WriteSnapshot(const DocumentSnapshot& read, const DocumentVersion& version, wire::Snapshot& answer)
{
    WriteWire(version, *answer.mutable_version());
    answer.set_fields(WriteFields(read.data));
    answer.set_lacks_fields(!read.isWhole);
}

// What of a transaction's state isn't the newest any more. Takes everything back, the commit's number too.
struct Outdated
{
};

} // namespace

template <class Request, class Answer>
void WorldCalls::Serve(const Call<Request, Answer>& call,
                       void (WorldCalls::*answer)(WorldFile&, Visitor&, const Request&, Answer&), bool isSignIn)
{
    m_offers[call.kind] = {call.name, isSignIn, [=, this](WorldFile& world, Visitor& visitor, const std::string& text) {
                               CheckParts(text);
                               Request request;
                               if (!request.ParseFromString(text))
                                   throw ValueUnreadable("this is no request");
                               Answer given;
                               (this->*answer)(world, visitor, request, given);
                               return given.SerializeAsString();
                           }};
}

WorldCalls::WorldCalls(const ServiceSettings& settings, WorldGate& gate, Audience& audience)
    : m_settings(settings),
      m_process(ToHex(RandomBytes(8))),
      m_gate(gate),
      m_audience(audience)
{
    Serve(Calls::Begin, &WorldCalls::Begin);
    Serve(Calls::Get, &WorldCalls::Get);
    Serve(Calls::GetAll, &WorldCalls::GetAll);
    Serve(Calls::Query, &WorldCalls::Query);
    Serve(Calls::Commit, &WorldCalls::Commit);
    Serve(Calls::Watch, &WorldCalls::Watch);
    Serve(Calls::FindUser, &WorldCalls::FindUser);
    Serve(Calls::Challenge, &WorldCalls::Challenge);
    Serve(Calls::SignIn, &WorldCalls::SignIn, true);
    Serve(Calls::Link, &WorldCalls::Link, true);
    Serve(Calls::SignOut, &WorldCalls::SignOut);
    Serve(Calls::DeleteAccount, &WorldCalls::DeleteAccount);
    Serve(Calls::GetWebPage, &WorldCalls::GetWebPage);
    Serve(Calls::FindConsent, &WorldCalls::FindConsent);
    Serve(Calls::TakeBackConsent, &WorldCalls::TakeBackConsent, true);
}

const WorldCalls::Offer& WorldCalls::Find(const Visitor& visitor, uint32_t kind) const
{
    const auto offer = m_offers.find(kind);
    if (offer == m_offers.end())
        throw OtherVersion("the world is too old for this game");
    if (!visitor.hasBegun && kind != Calls::Begin.kind)
        throw OtherVersion("nobody has said which version this is");
    return offer->second;
}

// Whoever puts an older world into the place of this one ends its services before. So games are asked what they know
// when they come, and only those that come from another one.
void WorldCalls::Begin(WorldFile& world, Visitor& visitor, const wire::Greeting& greeting, wire::Welcome& welcome)
{
    if (greeting.protocol() != WireProtocol)
        throw OtherVersion(greeting.protocol() < WireProtocol ? "this game is too old for the world"
                                                              : "the world is too old for this game");
    const std::string& session = greeting.session();
    if (visitor.IsKnown() || session.size() > LongestSession)
        throw SessionOver("this is no session");
    if (!session.empty() && greeting.written() != 0 && greeting.process() != m_process &&
        !world.HasWritten(session, UtcTime(std::chrono::milliseconds(greeting.written()))))
        throw WorldWentBack("the world has gone back to an older state");
    visitor.hasBegun = true;
    welcome.set_process(m_process);
    if (const std::string user = world.FindUser(session); !user.empty()) {
        m_gate.Welcome(visitor, session, user);
        welcome.set_user_id(user);
    }
}

// --- documents ---

void WorldCalls::Get(WorldFile& world, Visitor& visitor, const wire::GetRequest& request, wire::Snapshot& answer)
{
    CheckCount(request.fields_size());
    const DocumentReference document = ReadWire(request.document());
    const auto get = [&](DocumentReader& documents) {
        const auto read = documents.Get(document, {request.fields().begin(), request.fields().end()});
        WriteSnapshot(read, world.GetVersion(document), answer);
    };
    world.Read(visitor.session, get, LargestAnswer);
}

void WorldCalls::GetAll(WorldFile& world, Visitor& visitor, const wire::GetAllRequest& request, wire::Snapshots& answer)
{
    CheckCount(request.documents_size(), static_cast<int>(MostReadAtOnce));
    CheckCount(request.fields_size());
    const std::vector<std::string> fields(request.fields().begin(), request.fields().end());
    std::vector<DocumentReference> named;
    for (const wire::Document& document : request.documents())
        named.push_back(ReadWire(document));
    const auto getAll = [&](DocumentReader& documents) {
        answer.Clear();
        const std::vector<DocumentSnapshot> read = documents.GetAll(named, fields);
        for (size_t i = 0; i < named.size(); ++i)
            WriteSnapshot(read[i], world.GetVersion(named[i]), *answer.add_found());
    };
    world.Read(visitor.session, getAll, LargestReadAtOnce);
}

void WorldCalls::Query(WorldFile& world, Visitor& visitor, const wire::QueryRequest& request, wire::Snapshots& answer)
{
    CheckCount(request.fields_size());
    const DocumentQuery query = ReadWire(request);
    const auto find = [&](DocumentReader& documents) {
        answer.Clear();
        for (const DocumentSnapshot& found : documents.Query(query)) {
            wire::Snapshot& snapshot = *answer.add_found();
            snapshot.mutable_document()->set_id(found.id);
            snapshot.set_fields(WriteFields(found.data));
        }
    };
    world.Read(visitor.session, find, LargestAnswer);
}

void WorldCalls::Commit(WorldFile& world, Visitor& visitor, const wire::CommitRequest& request,
                        wire::CommitAnswer& answer)
{
    CheckCount(request.read_size());
    CheckCount(request.writes_size(), MostWritten);
    if (request.game().size() > LongestGame)
        throw AccessDenied("no game is called so");
    ExpectedWrite expected{.mostRead = MostReadToWrite};
    for (const wire::Snapshot& read : request.read())
        expected.read.push_back(ReadWire(read.document()));
    const auto check = [&] {
        answer.Clear();
        const std::vector<DocumentVersion> versions = world.GetVersions(expected.read);
        for (int i = 0; i < request.read_size(); ++i)
            if (versions[i] != ReadWire(request.read(i).version()))
                *answer.add_outdated() = request.read(i).document();
        return answer.outdated().empty();
    };
    if (request.writes().empty())
        return world.Read(visitor.session, [&](DocumentReader&) { check(); }, 0);
    std::vector<Document> changes; // read before others wait for this
    int lines = 0;                 // that are said; who closes a channel says none
    for (const wire::Change& change : request.writes()) {
        expected.written.push_back(ReadWire(change.document()));
        world.CheckSize(expected.written.back(), change.fields().size());
        lines += !change.removes() && world.IsChannel(expected.written.back());
        changes.push_back(change.removes() ? Document() : ReadFields(change.fields()));
        CheckCount(static_cast<int>(changes.back().Size()));
        for (const auto& [name, value] : changes.back())
            expected.fields.push_back(name);
    }
    if (std::ranges::any_of(request.writes(), &wire::Change::removes))
        expected.fields.clear(); // what goes is read whole
    const auto write = [&](DocumentTransaction& documents) {
        // In a busy channel somebody always speaks meanwhile. That outdates nothing, unless it is the same line.
        const auto isOtherLine = [&](const wire::Document& outdated) {
            const auto channel = std::ranges::find(expected.written, ReadWire(outdated));
            return channel != expected.written.end() && world.IsChannel(*channel) &&
                   documents.Get(*channel, expected.fields).data.IsEmpty();
        };
        if (!check() && !std::ranges::all_of(answer.outdated(), isOtherLine))
            throw Outdated();
        answer.clear_outdated();
        for (; lines > 0; --lines) // the database may have this done more than once
            m_gate.CheckLine(visitor);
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
            WriteWire(versions[i], *written.mutable_version());
        }
    };
    try {
        const bool isNew = world.Write(visitor.session, write,
                                       request.outlives_power_cut() ? Durability::PowerCut : Durability::ProcessEnd,
                                       expected, WriteNumber{request.game(), request.number()});
        if (!isNew) // it was written, and an attempt may have begun to answer
            answer.Clear();
        if (world.HasNews())
            m_audience.LookSoon();
    } catch (const Outdated&) { // the answer says what
        ++m_conflicts;
    }
}

void WorldCalls::Watch(WorldFile& world, Visitor& visitor, const wire::Document& document, wire::Nothing&)
{
    if (!visitor.listener)
        visitor.listener = m_audience.Welcome(visitor.conversation, visitor.session, world.FindUser(visitor.session));
    m_audience.Tell(visitor.listener, ReadWire(document));
}

// --- accounts ---

void WorldCalls::FindUser(WorldFile& world, Visitor& visitor, const wire::Nothing&, wire::Session& answer)
{
    answer.set_user_id(world.FindUser(visitor.session));
}

void WorldCalls::Challenge(WorldFile&, Visitor&, const wire::Nothing&, wire::ChallengeAnswer& answer)
{
    answer.set_challenge(m_gate.MakeChallenge());
}

void WorldCalls::SignIn(WorldFile& world, Visitor& visitor, const wire::Credential& request, wire::Session& answer)
{
    if (visitor.IsKnown())
        throw AccessDenied("somebody has signed in here");
    bool isWelcome = false; // the database may have this done more than once
    world.UseAccounts([&](AccountRegister& accounts) {
        answer.Clear();
        if (const auto opened = accounts.SignIn(ReadWire(request))) {
            isWelcome = isWelcome || !opened->isNew || m_gate.MayMakeAccount(visitor);
            if (!isWelcome) // takes the account back
                throw NoNewAccount("too many new accounts from this address today");
            answer.set_user_id(opened->userId);
            answer.set_token(opened->token);
        }
    });
    if (answer.token().empty())
        return;
    m_gate.Welcome(visitor, answer.token(), answer.user_id());
    visitor.listener.reset();
}

void WorldCalls::Link(WorldFile& world, Visitor& visitor, const wire::Credential& request, wire::LinkAnswer& answer)
{
    world.UseAccounts([&](AccountRegister& accounts) {
        answer.set_result(static_cast<int>(accounts.Link(visitor.session, ReadWire(request))));
    });
}

void WorldCalls::SignOut(WorldFile& world, Visitor& visitor, const wire::Nothing&, wire::Nothing&)
{
    world.UseAccounts([&](AccountRegister& accounts) { accounts.SignOut(visitor.session); });
    if (visitor.IsKnown())
        m_audience.SignOut(visitor.session);
}

void WorldCalls::DeleteAccount(WorldFile& world, Visitor& visitor, const wire::Nothing&, wire::Nothing&)
{
    world.UseAccounts([&](AccountRegister& accounts) { accounts.DeleteAccount(visitor.session); });
    if (visitor.IsKnown())
        m_audience.SignOut(visitor.user);
}

void WorldCalls::GetWebPage(WorldFile&, Visitor&, const wire::WebQuestion& request, wire::WebAnswer& answer)
{
    if (m_settings.getWebPage)
        answer.set_text(m_settings.getWebPage(request.text(), static_cast<uint16_t>(request.port())));
}

void WorldCalls::FindConsent(WorldFile& world, Visitor&, const wire::WebQuestion& request, wire::WebAnswer& answer)
{
    world.UseAccounts([&](AccountRegister& accounts) {
        const WebConsent consent = accounts.FindConsent(request.text());
        answer.set_state(consent.state);
        answer.set_text(consent.accessToken);
    });
}

void WorldCalls::TakeBackConsent(WorldFile&, Visitor&, const wire::WebQuestion& request, wire::WebAnswer&)
{
    if (m_settings.takeBackConsent)
        m_settings.takeBackConsent(request.text());
}

} // namespace lantern
