/*
 * Plays one of many players in a load test by sending the calls of a game client and timing them.
 * The order is Connect, SignIn, Enter, and then saves, searches, rankings and chat, since each of
 * the first three prepares what the next one needs: the connection, the user id, and the document
 * versions. Calls go through Ask, which fills the statistics, and writes through Commit, which
 * also keeps the known versions up to date.
 */
#include "CrowdPlayer.h"

#include "cloud/Collections.h"
#include "cloud/NameClaims.h"
#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "engine/device/Crypto.h"
#include "engine/documents/DocumentJson.h"
#include "features/arena/ArenaUserEntry.h"
#include "net/KeyProof.h"
#include "player/PlayerFields.h"
#include "player/PlayerFile.h"
#include "player/shared/DocumentFields.h"

#include <chrono>
#include <fmt/format.h>

namespace lantern {

namespace {

using Time = std::chrono::steady_clock;

constexpr std::chrono::seconds MaxChatDelay{15}; // until the own chat message comes back
constexpr int TeamSize = 5;

int64_t GetSeconds()
{
    return GameUtil::GetServerTimeSeconds(
        std::chrono::floor<std::chrono::milliseconds>(std::chrono::system_clock::now()));
}

double GetMilliseconds(Time::duration time)
{
    return std::chrono::duration<double, std::milli>(time).count();
}

void AddMerge(wire::CommitRequest& request, const DocumentReference& document, const Document& fields)
{
    wire::Change& change = *request.add_writes();
    ToWire(document, *change.mutable_document());
    // The request carries just these fields, so callers list what they want to change and not the
    // whole document.
    change.set_fields(WriteFields(fields));
}

Document MakeTeam()
{
    Document team;
    // Slots are the keys "0" to "4", holding the heroes 40001 to 40005, each with 1 for every
    // stat.
    for (int slot = 0; slot < TeamSize; ++slot) {
        ArenaUserCharEntry hero;
        hero.SetCharId(40001 + slot);
        hero.SetLevel(1);
        for (const StatType stat : EnumMembers<StatType>())
            hero.SetStat(stat, 1);
        DocumentFields fields = DocumentFields::Writer(team.Map(std::to_string(slot)));
        hero.VisitFields(fields);
    }
    return team;
}

// A pending call; outlives the task that waits for it.
template <class Answer>
struct Exchange
{
    WorldConnection::Reply reply;
    Answer answer;
    double milliseconds = 0;
    Pending<bool> isDone;
};

} // namespace

// Opens no connection; that is left to Connect. The last update is held by a shared pointer
// because the connection's callback keeps it too.
CrowdPlayer::CrowdPlayer(int number, ConnectionThread& thread, const WorldAddress& world, std::string sourceAddress,
                         const DocumentReference& channel)
    : m_number(number),
      m_name(fmt::format("Crowd{:06}", number)),
      m_thread(thread),
      m_world(world),
      m_sourceAddress(std::move(sourceAddress)),
      m_clientId(ToHex(RandomBytes(8))),
      m_channel{channel, {}},
      m_lastUpdate(std::make_shared<std::atomic<int64_t>>(0))
{
}

// Sends a call and waits for its reply without blocking the other players. Gives nothing when the
// reply isn't fine; the statistics have then counted the problem already, so callers can just
// return.
template <class Request, class Answer>
Task<std::optional<Answer>> CrowdPlayer::Ask(CallStatistics& statistics, Call<Request, Answer> call, Request request)
{
    // Shared by this task and the callback, so a reply that arrives after the task is gone still
    // finds a place to be stored.
    const auto exchange = std::make_shared<Exchange<Answer>>();
    m_connection->Ask(call, request, [exchange, begin = Time::now()](WorldConnection::Reply reply, Answer answer) {
        // Measured when the reply arrives and before the task is woken, so waiting for the
        // scheduler's next tick doesn't add to the response time.
        exchange->milliseconds = GetMilliseconds(Time::now() - begin);
        exchange->reply = std::move(reply);
        exchange->answer = std::move(answer);
        // Resumes the task from the scheduler and not within the connection's callback, so the
        // rest of the player's code needs no locks against it.
        Scheduler::Get().Post([exchange] { exchange->isDone.Set(true); });
    });
    co_await exchange->isDone;
    statistics.Count(exchange->reply, exchange->milliseconds);
    if (!exchange->reply.IsFine())
        co_return std::nullopt;
    co_return std::move(exchange->answer);
}

// As in the game, a save fails when another client has changed these documents.
void CrowdPlayer::AddKnownVersions(wire::CommitRequest& request) const
{
    for (const KnownDocument* known : {&m_device, &m_user}) {
        wire::Snapshot& read = *request.add_read();
        ToWire(known->document, *read.mutable_document());
        *read.mutable_version() = known->version;
    }
}

Task<bool> CrowdPlayer::Commit(CallStatistics& statistics, wire::CommitRequest request)
{
    // The number goes up with every attempt, even one that fails, so no two commits of this client
    // share it.
    request.set_game(m_clientId);
    request.set_number(++m_lastCommit);
    const auto answer = co_await Ask(statistics, Calls::Commit, std::move(request));
    if (!answer)
        co_return false;
    // The versions just written become the known ones. Without this, the player's next save would
    // name outdated versions because of its own last write.
    for (const wire::Snapshot& written : answer->written())
        for (KnownDocument* known : {&m_device, &m_user, &m_channel})
            if (FromWire(written.document()) == known->document)
                known->version = written.version();
    // Counts the commit once, however many of its documents were outdated. Such a commit is
    // answered and so has a response time as well, but returns false.
    statistics.conflicts += !answer->outdated().empty();
    co_return answer->outdated().empty();
}

// --- sign-in ---

Task<> CrowdPlayer::Connect(CallStatistics& statistics)
{
    // Captures copies and the shared pointer instead of this, so that the callback doesn't depend
    // on the player's lifetime. The value is atomic as it is written here and read in Chat.
    const auto onUpdate = [lastUpdate = m_lastUpdate,
                           channel = m_channel.document](const wire::DocumentUpdate& update) {
        if (update.document().collection() == channel.collection && update.document().id() == channel.id)
            *lastUpdate = update.version().change();
    };
    m_connection.emplace(m_thread, WorldConnection::Settings{
                                       .address = m_world, .sourceAddress = m_sourceAddress, .onUpdate = onUpdate});
    // A first small call, so that the statistics of connecting include a complete answer.
    co_await Ask(statistics, Calls::Challenge, wire::Nothing());
}

Task<> CrowdPlayer::SignIn(CallStatistics& statistics)
{
    CallStatistics challenges; // of a sign-in's two calls the second one counts
    const auto challenge = co_await Ask(challenges, Calls::Challenge, wire::Nothing());
    if (!challenge)
        co_return;
    // Computed in the background so that it doesn't hold up the frames of the other players. The
    // lambda owns copies of what it needs.
    const std::string proof =
        co_await Background([number = m_number, text = challenge->challenge(), world = m_world.GetIdentity()] {
            return MakeKeyProof("crowd " + std::to_string(number), text, world);
        });
    const auto session = co_await Ask(statistics, Calls::SignIn, ToWire(Credential{CredentialKind::Platform, proof}));
    if (!session)
        co_return;
    // Stays empty after a failed sign-in, by which Enter recognizes it. The names of the player's
    // documents are derived from it.
    m_id = session->user_id();
    m_device.document = {std::string(Collections::User), m_id + "DeviceID"};
    m_user.document = {std::string(Collections::User), m_id};
}

Task<> CrowdPlayer::Enter(CallStatistics& statistics)
{
    wire::CommitRequest device;
    AddMerge(device, m_device.document, {{PlayerField::UserId, m_id}, {"DeviceID", ToHex(RandomBytes(16))}});
    // The id is tested first, so without a sign-in nothing is sent. The commit also yields the
    // version of the device document, which later saves must name.
    if (m_id.empty() || !co_await Commit(statistics, std::move(device)))
        co_return;
    wire::GetRequest own;
    ToWire(m_user.document, *own.mutable_document());
    const auto user = co_await Ask(statistics, Calls::Get, std::move(own));
    if (!user)
        co_return;
    // Must be known before the first save. A document version of 0 means that the user doesn't
    // exist yet, so a player from an earlier run is kept and a new one is created.
    m_user.version = user->version();
    if (m_user.version.document() == 0)
        co_await CreatePlayer(statistics);

    CallStatistics subscriptions; // costs next to nothing
    for (const DocumentReference& document :
         {m_device.document, {std::string(Collections::SystemChat), "SYSTEM"}, m_channel.document}) {
        wire::Document request;
        ToWire(document, request);
        if (!co_await Ask(subscriptions, Calls::Watch, request))
            co_return;
    }
    // Reached just when all three documents are watched; Chat relies on it to get its message
    // back.
    m_isSubscribed = true;
}

Task<> CrowdPlayer::CreatePlayer(CallStatistics& statistics)
{
    // Read once and shared by the whole crowd; each player changes a copy.
    static const Document beginner = ReadPlayerFile("starter");
    // Spreads the ratings over 50 steps: player 73 has 23 matches and 23 stakes of rating. The
    // used tickets below must show the same number of matches.
    const int matches = m_number % 50; // won in the arena: one save tells of no more
    const double rating = matches * GameConstants::ArenaRatingStake;
    Document fields = beginner;
    fields.Map(PlayerField::Profile).Set(PlayerField::NickName, m_name).Set(PlayerField::UserId, m_id);
    fields.Map(PlayerField::Dungeons).Map("ARENA").Set(PlayerField::FirstValue, rating).Set("Ticket_Used", matches);
    wire::CommitRequest user;
    // Names the version that Enter has just read, so the creation fails if another client was
    // faster.
    AddKnownVersions(user);
    AddMerge(user, {std::string(Collections::NickName), m_id}, MakeNickNameClaim(m_id, m_name));
    AddMerge(user, m_user.document, fields);
    if (!co_await Commit(statistics, std::move(user)))
        co_return;
    // A second commit, sent after the player is saved, with the same rating as in the save.
    wire::CommitRequest arena;
    AddMerge(arena, {std::string(Collections::Arena), m_id},
             {{ArenaField::NickName, m_name},
              {ArenaField::Rating, rating},
              {ArenaField::PetId, 0},
              {PlayerField::UserId, m_id},
              {ArenaField::Team, MakeTeam()}});
    co_await Commit(statistics, std::move(arena));
}

// --- playing ---

// What changes within some seconds of play.
Task<> CrowdPlayer::Save(CallStatistics& statistics)
{
    // The commit counter serves as progress, since it rises with each commit and so every save
    // writes new values: after 7 commits, 7 experience and 700 gold.
    const auto progress = static_cast<double>(m_lastCommit);
    wire::CommitRequest request;
    AddKnownVersions(request);
    AddMerge(request, m_user.document,
             {{PlayerField::Profile, Document{{"UserEXP", progress}, {"GOLD", progress * 100}}}});
    AddMerge(request, {std::string(Collections::User), m_id + "ReceiptID"}, {});
    co_await Commit(statistics, std::move(request));
}

Task<> CrowdPlayer::FindOpponents(CallStatistics& statistics)
{
    constexpr int Gap = 300;
    // The same formula as in CreatePlayer, so the search is centred on the player's own rating.
    const double rating = m_number % 50 * GameConstants::ArenaRatingStake;
    wire::QueryRequest request;
    ToWire(DocumentQuery(std::string(Collections::Arena), ArenaField::Rating)
               .Above(rating - Gap)
               .Below(rating + Gap)
               .Limit(20),
           request);
    co_await Ask(statistics, Calls::Query, std::move(request));
}

Task<> CrowdPlayer::ReadRanking(CallStatistics& statistics)
{
    wire::GetRequest request;
    ToWire(DocumentReference{std::string(Collections::Ranking), "Stage"}, *request.mutable_document());
    co_await Ask(statistics, Calls::Get, std::move(request));
}

// Measures how long a message takes to come back to its sender, not just until it is accepted.
Task<> CrowdPlayer::Chat(CallStatistics& statistics)
{
    const Document line{{"P", 40001}, {"L", 1}, {"U", m_id}, {"S", "Who walks the night road with me?"}};
    wire::CommitRequest request;
    // The key holds the second and the name, so players who write at the same time don't overwrite
    // each other.
    AddMerge(request, m_channel.document, {{fmt::format("{}:{}", GetSeconds(), m_name), line}});
    // Kept apart, because the response time of the commit alone must not count as a delivery. It
    // is added just on failure, for its errors.
    CallStatistics commit;
    const auto begin = Time::now();
    if (!co_await Commit(commit, std::move(request))) {
        statistics.Add(commit);
        co_return;
    }
    // Commit has noted the version of the own write. A later one ends the wait as well: if the own
    // change is 120, an update with 121 already includes it.
    while (*m_lastUpdate < m_channel.version.change()) {
        // Gives up when the subscription is lost or after 15 seconds, so that a missing update
        // can't hold the player forever.
        if (!IsSubscribed() || Time::now() - begin > MaxChatDelay) {
            ++statistics.errors;
            statistics.lastError = "a chat message wasn't delivered";
            co_return;
        }
        co_await NextFrame();
    }
    statistics.responseTimes.push_back(GetMilliseconds(Time::now() - begin));
}

} // namespace lantern
