#include "ui/WidgetHost.h"

#include "core/TextId.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/WidgetSources.h"
#include "tables/TableManager.h"
#include "ui/parts/Motions.h"

#include <charconv>

namespace lantern {

namespace {

const Sprite* FindSprite(std::string_view name)
{
    const Sprite* sprite = SpriteAtlas::Get("Lobby").Find(name);
    if (!sprite)
        sprite = SpriteAtlas::Get("Emoticon").Find(name);
    if (!sprite && name != "white")
        LogProblem(fmt::format("There is no picture \"{}\".", name));
    return sprite;
}

// "ButtonClaimAll", or "text 50205" for texts that have no name.
std::string FindText(std::string_view name)
{
    if (const auto id = ParseEnum<TextId>(name))
        return GetText(*id);
    int number = 0;
    if (name.starts_with("text ") &&
        std::from_chars(name.data() + 5, name.data() + name.size(), number).ec == std::errc())
        return GetText(number);
    LogProblem(fmt::format("There is no text \"{}\".", name));
    return std::string(name);
}

} // namespace

void ConnectWidgets()
{
    RegisterMotions();
    WidgetSources& sources = WidgetSources::Get();
    sources.sprite = FindSprite;
    sources.text = FindText;
    ++sources.language;
    Layouts::Get().SetFolder(Paths::Get().assets / "ui");
}

} // namespace lantern
