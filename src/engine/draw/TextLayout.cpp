#include "engine/draw/TextLayout.h"

namespace lantern {

TextLayout LayoutText(std::string_view, const TextStyle&)
{
    return {};
}

} // namespace lantern
