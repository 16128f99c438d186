// What a game asks of the service that keeps its world; world.proto tells how that travels. The numbers stay as they
// are: games and services of other days know them.
#pragma once

#include "net/world.pb.h"

#include <cstdint>

namespace lantern {

template <class Request, class Answer>
struct Call
{
    uint32_t kind;
    const char* name; // for monitoring
};

namespace Calls {

// Comes first. On a connection that has no session yet it may come again.
inline constexpr Call<wire::Handshake, wire::HandshakeAnswer> Begin{1, "Begin"};

inline constexpr Call<wire::GetRequest, wire::Snapshot> Get{2, "Get"};
inline constexpr Call<wire::GetAllRequest, wire::Snapshots> GetAll{3, "GetAll"}; // in their order
inline constexpr Call<wire::QueryRequest, wire::Snapshots> Query{4, "Query"};
inline constexpr Call<wire::CommitRequest, wire::CommitAnswer> Commit{5, "Commit"};
// The document comes at once as news, and what changes in it after every change.
inline constexpr Call<wire::Document, wire::Nothing> Watch{6, "Watch"};

inline constexpr Call<wire::Nothing, wire::Session> FindUser{7, "FindUser"}; // none when nobody is signed in any more
inline constexpr Call<wire::Nothing, wire::ChallengeAnswer> Challenge{8, "Challenge"};
// The connection is the session's from here on, and listens to nothing yet. Only on one that has none.
inline constexpr Call<wire::Credential, wire::Session> SignIn{9, "SignIn"};
inline constexpr Call<wire::Credential, wire::LinkAnswer> Link{10, "Link"};
inline constexpr Call<wire::Nothing, wire::Nothing> SignOut{11, "SignOut"};
inline constexpr Call<wire::Nothing, wire::Nothing> DeleteAccount{12, "DeleteAccount"};

// Signing in with an account of the web: see AccountRegister.
inline constexpr Call<wire::WebSignInRequest, wire::WebSignInAnswer> GetWebPage{13, "GetWebPage"};
inline constexpr Call<wire::WebSignInRequest, wire::WebSignInAnswer> FindConsent{14, "FindConsent"};
inline constexpr Call<wire::WebSignInRequest, wire::WebSignInAnswer> RevokeConsent{15, "TakeBackConsent"};

} // namespace Calls

} // namespace lantern
