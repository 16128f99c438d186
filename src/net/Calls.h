// The remote procedure calls of a world's service; world.proto defines their messages. The numbers are part of the
// protocol and never change.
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

// The handshake. It may be repeated while the connection has no session.
inline constexpr Call<wire::Handshake, wire::HandshakeAnswer> Begin{1, "Begin"};

inline constexpr Call<wire::GetRequest, wire::Snapshot> Get{2, "Get"};
inline constexpr Call<wire::GetAllRequest, wire::Snapshots> GetAll{3, "GetAll"}; // in their order
inline constexpr Call<wire::QueryRequest, wire::Snapshots> Query{4, "Query"};
inline constexpr Call<wire::CommitRequest, wire::CommitAnswer> Commit{5, "Commit"};
// Subscribes to a document: updates bring its content at once, and then every change.
inline constexpr Call<wire::Document, wire::Nothing> Watch{6, "Watch"};

inline constexpr Call<wire::Nothing, wire::Session> FindUser{7, "FindUser"}; // empty when the session is over
inline constexpr Call<wire::Nothing, wire::ChallengeAnswer> Challenge{8, "Challenge"};
// Authenticates the connection, which must have no session yet.
inline constexpr Call<wire::Credential, wire::Session> SignIn{9, "SignIn"};
inline constexpr Call<wire::Credential, wire::LinkAnswer> Link{10, "Link"};
inline constexpr Call<wire::Nothing, wire::Nothing> SignOut{11, "SignOut"};
// 12 was a call of earlier versions.

// Sign-in with an external account in the browser (OAuth): see AccountRegister.
inline constexpr Call<wire::WebSignInRequest, wire::WebSignInAnswer> GetWebPage{13, "GetWebPage"};
inline constexpr Call<wire::WebSignInRequest, wire::WebSignInAnswer> FindWebSignInResult{14, "FindConsent"};
inline constexpr Call<wire::WebSignInRequest, wire::WebSignInAnswer> RevokeConsent{15, "TakeBackConsent"};

} // namespace Calls

} // namespace lantern
