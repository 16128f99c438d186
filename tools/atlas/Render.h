// Rasterises SVG drawings.
#pragma once

#include "engine/draw/Bitmap.h"

#include <array>
#include <functional>
#include <string>

namespace lantern {

// Draws an SVG document; `scale` is pixels per unit.
Bitmap Render(const std::string& svg, double scale);

// Left, top, right and bottom of the pixels that aren't transparent; all 0 when there are none.
std::array<int, 4> FindTrimBounds(const Bitmap& bitmap);

Bitmap Crop(const Bitmap& bitmap, const std::array<int, 4>& bounds);

// Calls `write` with a temporary file, and renames that to `file` once it is complete.
void WriteAtomically(const std::filesystem::path& file, const std::function<bool(const std::filesystem::path&)>& write);

} // namespace lantern
