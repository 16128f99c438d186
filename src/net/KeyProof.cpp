#include "net/KeyProof.h"

#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"

#include <charconv>
#include <fmt/format.h>
#include <sstream>

namespace lantern {

namespace {

std::string GetSignedText(std::string_view challenge, std::string_view world)
{
    return fmt::format("Lanternroad sign-in\n{}\n{}", world, challenge);
}

constexpr std::chrono::minutes ChallengeLifetime{1};

// "RANDOM-TIME-HMAC"
std::string AppendHmac(std::string_view serviceSecret, std::string_view text)
{
    return fmt::format("{}-{}", text, ToHex(HmacSha256(serviceSecret, text)));
}

} // namespace

std::string MakeKeyProof(std::string_view secret, std::string_view challenge, std::string_view world)
{
    const std::string seed = Sha256(secret);
    return fmt::format("{} {} {} {}", challenge, world, EncodeBase64(GetPublicKey(seed)),
                       EncodeBase64(Sign(seed, GetSignedText(challenge, world))));
}

std::optional<KeyProof> ReadKeyProof(std::string_view text)
{
    std::istringstream words{std::string(text)};
    KeyProof proof;
    std::string signature;
    words >> proof.challenge >> proof.world >> proof.key >> signature;
    const std::string key = DecodeBase64(proof.key).value_or("");
    const std::string signatureBytes = DecodeBase64(signature).value_or("");
    // Only the canonical form is valid: otherwise a proof could be used again in another one.
    if (fmt::format("{} {} {} {}", proof.challenge, proof.world, EncodeBase64(key), EncodeBase64(signatureBytes)) !=
            text ||
        !VerifySignature(key, GetSignedText(proof.challenge, proof.world), signatureBytes))
        return std::nullopt;
    return proof;
}

std::string MakeChallenge(std::string_view serviceSecret)
{
    const auto end = Clock::Get().GetUtcNow() + ChallengeLifetime;
    return AppendHmac(serviceSecret, fmt::format("{}-{}", ToHex(RandomBytes(16)), end.time_since_epoch().count()));
}

bool IsChallenge(std::string_view serviceSecret, std::string_view challenge)
{
    const std::string_view text = challenge.substr(0, std::min(challenge.rfind('-'), challenge.size()));
    const std::string_view end = text.substr(std::min(text.rfind('-') + 1, text.size()));
    int64_t milliseconds = 0;
    std::from_chars(end.data(), end.data() + end.size(), milliseconds);
    return AppendHmac(serviceSecret, text) == challenge &&
           UtcTime(std::chrono::milliseconds(milliseconds)) >= Clock::Get().GetUtcNow();
}

} // namespace lantern
