// Drawings turned into pixels.
#pragma once

#include "engine/draw/Bitmap.h"

#include <array>
#include <functional>
#include <string>

namespace lantern {

// Draws an SVG document at so many pixels to one of its units.
Bitmap Render(const std::string& svg, double scale);

// Left, top, right, bottom of what is not empty; all 0 when everything is.
std::array<int, 4> FindTrimBounds(const Bitmap& bitmap);

Bitmap Cut(const Bitmap& bitmap, const std::array<int, 4>& part);

// Calls write with a file beside the wanted one, which takes its place once it is complete.
void WriteAtomically(const std::filesystem::path& file, const std::function<bool(const std::filesystem::path&)>& write);

} // namespace lantern
