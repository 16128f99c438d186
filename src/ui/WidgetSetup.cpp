#include "ui/WidgetSetup.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/WidgetSources.h"
#include "tables/GameText.h"
#include "ui/components/LayoutComponents.h"

#include <charconv>

namespace lantern {

namespace {

const Sprite* FindSprite(std::string_view name)
{
    const Sprite* sprite = SpriteAtlas::Get("Lobby").Find(name);
    if (!sprite)
        sprite = SpriteAtlas::Get("Emoticon").Find(name);
    if (!sprite && name != "white")
        LogProblem(fmt::format("Unknown sprite \"{}\".", name));
    return sprite;
}

// "ButtonClaimAll", or "text 50205" for texts that have no name. "x27000" and "+1000" are amounts.
std::string FindText(std::string_view name)
{
    if (const auto id = ParseEnum<TextId>(name))
        return GetText(*id);
    int number = 0;
    const auto readNumber = [&](size_t begin) {
        const char* end = name.data() + name.size();
        return std::from_chars(name.data() + begin, end, number) == std::from_chars_result{end, {}};
    };
    if (name.starts_with("text ") && readNumber(5))
        return GetText(number);
    if ((name.starts_with('x') || name.starts_with('+')) && readNumber(1))
        return name.front() + GameUtil::FormatThousands(number);
    LogProblem(fmt::format("Unknown text \"{}\".", name));
    return std::string(name);
}

} // namespace

void SetUpWidgets()
{
    RegisterLayoutComponents();
    WidgetSources& sources = WidgetSources::Get();
    sources.sprite = FindSprite;
    sources.text = FindText;
    Layouts::Get().SetFolder(Paths::Get().assets / "ui");
}

} // namespace lantern
