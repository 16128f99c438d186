// Functions through which widgets find the game's sprites and texts. Set when the game starts.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace lantern {

struct Sprite;

struct WidgetSources
{
    static WidgetSources& Get()
    {
        static WidgetSources sources;
        return sources;
    }

    std::function<const Sprite*(std::string_view name)> sprite; // null if it is missing
    std::function<std::string(std::string_view name)> text;     // by name, or as "text 457" by number
};

} // namespace lantern
