// File format of atlas pages: pixels compressed with Zstandard. As small as PNG, and read five times as fast.
#pragma once

#include "engine/draw/Bitmap.h"

namespace lantern {

constexpr const char* PageExtension = ".page";

// None when the file is damaged or not a page.
std::optional<Bitmap> LoadPage(const std::filesystem::path& file);

bool SavePage(const Bitmap& bitmap, const std::filesystem::path& file);

} // namespace lantern
