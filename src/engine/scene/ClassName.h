// The name of a class as text: "UIPopupPost" for UIPopupPost. Layouts, objects and classes share their names.
#pragma once

#include <string_view>

namespace lantern {

template <class T>
constexpr std::string_view ClassName()
{
    std::string_view name = __PRETTY_FUNCTION__; // ... [T = lantern::UIPopupPost]
    name = name.substr(name.find("T = ") + 4);
    name = name.substr(0, name.find_first_of(";]"));
    return name.substr(name.rfind(':') + 1);
}

} // namespace lantern
