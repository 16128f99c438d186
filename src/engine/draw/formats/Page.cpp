#include "engine/draw/formats/Page.h"

#include <cstring>
#include <fstream>
#include <iterator>
#include <zstd.h>

namespace lantern {

namespace {

struct Header
{
    char signature[4] = {'P', 'A', 'G', 'E'};
    uint32_t width = 0;
    uint32_t height = 0;
};

constexpr uint32_t MaxSide = 16384;
constexpr int CompressionLevel = 9; // doesn't slow down reading

} // namespace

std::optional<Bitmap> LoadPage(const std::filesystem::path& file)
{
    std::ifstream in(file, std::ios::binary);
    const std::vector<char> bytes(std::istreambuf_iterator<char>(in), {});
    Header header;
    if (bytes.size() < sizeof header || std::memcmp(bytes.data(), header.signature, sizeof header.signature) != 0)
        return std::nullopt;
    std::memcpy(&header, bytes.data(), sizeof header);
    if (header.width > MaxSide || header.height > MaxSide)
        return std::nullopt;
    Bitmap bitmap(static_cast<int>(header.width), static_cast<int>(header.height));
    const size_t size = bitmap.pixels.size() * sizeof(uint32_t);
    if (ZSTD_decompress(bitmap.pixels.data(), size, bytes.data() + sizeof header, bytes.size() - sizeof header) != size)
        return std::nullopt;
    return bitmap;
}

bool SavePage(const Bitmap& bitmap, const std::filesystem::path& file)
{
    const size_t size = bitmap.pixels.size() * sizeof(uint32_t);
    std::vector<char> packed(ZSTD_compressBound(size));
    packed.resize(ZSTD_compress(packed.data(), packed.size(), bitmap.pixels.data(), size, CompressionLevel));
    const Header header{.width = static_cast<uint32_t>(bitmap.width), .height = static_cast<uint32_t>(bitmap.height)};
    std::ofstream out(file, std::ios::binary);
    out.write(reinterpret_cast<const char*>(&header), sizeof header);
    out.write(packed.data(), static_cast<std::streamsize>(packed.size()));
    out.close();
    return out.good();
}

} // namespace lantern
