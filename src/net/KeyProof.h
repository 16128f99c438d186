// Challenge-response sign-in to a remote world: the player's secret is a private key, which signs the challenge and
// never leaves the device. The signature covers the world's name too, so that no world can use it to sign in to another
// one.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace lantern {

// `world` is the world's identity for this player: WorldAddress::GetIdentity.
std::string MakeKeyProof(std::string_view secret, std::string_view challenge, std::string_view world);

struct KeyProof
{
    std::string challenge;
    std::string world;
    std::string key; // names the player
};
// None when the text holds no proof, or the signature is wrong. The caller checks the challenge and the world.
std::optional<KeyProof> ReadKeyProof(std::string_view text);

// A challenge is valid for a minute, in every process with the same secret.
std::string MakeChallenge(std::string_view serviceSecret);
bool IsChallenge(std::string_view serviceSecret, std::string_view challenge);

} // namespace lantern
