#include "engine/device/Secrets.h"

#include <array>
#include <cerrno>
#include <fcntl.h>
#include <fmt/format.h>
#include <fstream>
#include <openssl/rand.h>
#include <openssl/sha.h>
#include <system_error>
#include <unistd.h>

namespace lantern {

namespace {

constexpr size_t KeptSecretLength = 43; // 256 bits

[[noreturn]] void Fail(const std::filesystem::path& file)
{
    throw std::filesystem::filesystem_error("secret can't be kept", file,
                                            std::error_code(errno, std::generic_category()));
}

// Writes a file beside `file` that is on the disk when this returns, and gives its name.
std::filesystem::path WriteBeside(const std::filesystem::path& file, std::string_view secret)
{
    std::filesystem::create_directories(file.parent_path());
    const std::filesystem::path beside = file.string() + "." + MakeSecret(8);
    const int descriptor = open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (descriptor < 0)
        Fail(beside);
    const bool written = write(descriptor, secret.data(), secret.size()) == static_cast<ssize_t>(secret.size()) &&
                         fsync(descriptor) == 0;
    close(descriptor);
    if (!written) {
        unlink(beside.c_str());
        Fail(beside);
    }
    return beside;
}

} // namespace

std::string MakeSecret(size_t length)
{
    constexpr std::string_view Letters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    std::string secret;
    while (secret.size() < length) {
        std::array<unsigned char, 64> bytes;
        if (RAND_bytes(bytes.data(), bytes.size()) != 1)
            throw std::runtime_error("no safe random numbers");
        for (const unsigned char byte : bytes) {
            const size_t index = byte & 63; // the two that are left over would favour some letters
            if (index < Letters.size() && secret.size() < length)
                secret += Letters[index];
        }
    }
    return secret;
}

std::string HashSecret(std::string_view secret)
{
    std::array<unsigned char, SHA256_DIGEST_LENGTH> digest;
    SHA256(reinterpret_cast<const unsigned char*>(secret.data()), secret.size(), digest.data());
    std::string text;
    for (const unsigned char byte : digest)
        fmt::format_to(std::back_inserter(text), "{:02x}", byte);
    return text;
}

std::string KeepSecret(const std::filesystem::path& file)
{
    if (std::string secret = ReadSecret(file); !secret.empty())
        return secret;
    const std::filesystem::path fresh = WriteBeside(file, MakeSecret(KeptSecretLength));
    const bool kept = link(fresh.c_str(), file.c_str()) == 0 || errno == EEXIST; // the first one stays
    unlink(fresh.c_str());
    if (!kept)
        Fail(file);
    return ReadSecret(file);
}

void WriteSecret(const std::filesystem::path& file, std::string_view secret)
{
    std::filesystem::rename(WriteBeside(file, secret), file);
}

std::string ReadSecret(const std::filesystem::path& file)
{
    std::string secret;
    std::ifstream(file) >> secret;
    return secret;
}

} // namespace lantern
