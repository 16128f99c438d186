#include "engine/draw/Bitmap.h"

#include "engine/device/Log.h"
#include "engine/draw/formats/Page.h"

#include <algorithm>
#include <cstdio>
#include <fmt/format.h>
#include <memory>
#include <png.h>

namespace lantern {

void Bitmap::Paste(const Bitmap& other, int x, int y)
{
    const int left = std::max(x, 0);
    const int right = std::min(x + other.width, width);
    for (int row = std::max(y, 0); row < std::min(y + other.height, height) && left < right; ++row)
        std::copy_n(&other.pixels[static_cast<size_t>(row - y) * other.width + (left - x)], right - left,
                    &At(left, row));
}

Bitmap Bitmap::Shrink(int factor) const
{
    Bitmap small(width / factor, height / factor);
    const auto count = static_cast<unsigned>(factor * factor);
    for (int y = 0; y < small.height; ++y)
        for (int x = 0; x < small.width; ++x)
            for (int shift = 0; shift < 32; shift += 8) {
                unsigned sum = 0;
                for (unsigned i = 0; i < count; ++i)
                    sum += At(x * factor + static_cast<int>(i) % factor, y * factor + static_cast<int>(i) / factor) >>
                               shift &
                           255;
                small.At(x, y) |= sum / count << shift;
            }
    return small;
}

std::optional<Bitmap> LoadBitmap(const std::filesystem::path& file)
{
    if (file.extension() == PageExtension) {
        std::optional<Bitmap> page = LoadPage(file);
        if (!page)
            LogProblem(fmt::format("The image {} can't be read", file.string()));
        return page;
    }
    png_image header{.version = PNG_IMAGE_VERSION};
    constexpr png_uint_32 maxSide = 16384;
    if (png_image_begin_read_from_file(&header, file.c_str())) {
        if (header.width <= maxSide && header.height <= maxSide) {
            header.format = PNG_FORMAT_RGBA;
            Bitmap bitmap(static_cast<int>(header.width), static_cast<int>(header.height));
            if (png_image_finish_read(&header, nullptr, bitmap.pixels.data(), 0, nullptr))
                return bitmap;
        } else {
            std::snprintf(header.message, sizeof header.message, "too large");
        }
    }
    LogProblem(fmt::format("The image {} can't be read: {}", file.string(), header.message));
    png_image_free(&header);
    return std::nullopt;
}

namespace {

// libpng reports errors by longjmp, so no local may have a destructor.
bool WriteRows(std::FILE* stream, const Bitmap& bitmap, std::vector<png_byte>& row)
{
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    if (setjmp(png_jmpbuf(png))) {
        png_destroy_write_struct(&png, &info);
        return false;
    }
    png_init_io(png, stream);
    png_set_IHDR(png, info, static_cast<png_uint_32>(bitmap.width), static_cast<png_uint_32>(bitmap.height), 8,
                 PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_set_compression_level(png, 1);
    png_write_info(png, info);
    for (int y = 0; y < bitmap.height; ++y) {
        for (int x = 0; x < bitmap.width; ++x) {
            const uint32_t pixel = bitmap.At(x, y);
            png_byte* bytes = &row[static_cast<size_t>(x) * 3];
            bytes[0] = static_cast<png_byte>(pixel);
            bytes[1] = static_cast<png_byte>(pixel >> 8);
            bytes[2] = static_cast<png_byte>(pixel >> 16);
        }
        png_write_row(png, row.data());
    }
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return true;
}

} // namespace

bool SaveBitmap(const Bitmap& bitmap, const std::filesystem::path& file)
{
    std::error_code ignored;
    if (file.has_parent_path())
        std::filesystem::create_directories(file.parent_path(), ignored);
    std::FILE* stream = std::fopen(file.c_str(), "wb");
    std::vector<png_byte> row(static_cast<size_t>(bitmap.width) * 3);
    const bool written = stream && WriteRows(stream, bitmap, row);
    const bool closed = stream && std::fclose(stream) == 0;
    if (!written || !closed)
        LogProblem(fmt::format("The image {} can't be written", file.string()));
    return written && closed;
}

} // namespace lantern
