// Text colours for code that changes them; the same as in Styles.xml.
#pragma once

#include "engine/scene/Geometry.h"

namespace lantern::TextPalette {

inline constexpr Colour Cream{1, 0.953f, 0.839f, 1};
inline constexpr Colour Dark{0.290f, 0.122f, 0.180f, 1}; // on paper
inline constexpr Colour Accent{1, 0.812f, 0.420f, 1};
inline constexpr Colour Quiet{0.812f, 0.792f, 0.941f, 1};
inline constexpr Colour Locked{0.561f, 0.541f, 0.722f, 1};

} // namespace lantern::TextPalette
