#include "ui/ScreenClasses.h"

#include <algorithm>
#include <vector>

namespace lantern {

namespace {

std::vector<const ScreenClass*>& All()
{
    static std::vector<const ScreenClass*> classes; // filled before main begins
    return classes;
}

} // namespace

ScreenClassEntry::ScreenClassEntry(const ScreenClass& screen)
{
    All().push_back(&screen);
}

const ScreenClass* FindScreenClass(std::string_view name)
{
    const auto found = std::ranges::find(All(), name, &ScreenClass::name);
    return found == All().end() ? nullptr : *found;
}

std::span<const ScreenClass* const> GetScreenClasses()
{
    return All();
}

} // namespace lantern
