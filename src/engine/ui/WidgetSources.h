// Where widgets get what the game owns: its pictures and its texts. Set once when the game starts.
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

    std::function<const Sprite*(std::string_view name)> sprite; // none for a picture that is missing
    std::function<std::string(std::string_view name)> text;     // by its name, or as "text 457" by its number
};

} // namespace lantern
