// How a player proves to a distant world that he has a secret, without showing it: the secret is a key, and what the
// world sees is its signature under a challenge. The signature names the world too, so that no world can use it to sign
// in to another one.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace lantern {

// `world` is what the player knows the world by: WorldAddress::GetIdentity.
std::string MakeKeyProof(std::string_view secret, std::string_view challenge, std::string_view world);

struct KeyProof
{
    std::string challenge;
    std::string world;
    std::string key; // names the player
};
// None when the text holds no proof, or the signature is wrong. What it says is still to be judged.
std::optional<KeyProof> ReadKeyProof(std::string_view text);

// What is signed. Every process that knows the secret takes the challenges of the others, for a minute.
std::string MakeChallenge(std::string_view serviceSecret);
bool IsChallenge(std::string_view serviceSecret, std::string_view challenge);

} // namespace lantern
