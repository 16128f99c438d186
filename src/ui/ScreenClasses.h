// Registry of the classes that drive layouts. Each registers itself under its name, which is also that of its layout,
// beside its definition:
//
//     LANTERN_SCREEN(UIPopupPost);
#pragma once

#include "engine/scene/ClassName.h"
#include "engine/scene/SceneObject.h"

#include <span>
#include <string_view>

namespace lantern {

struct ScreenClass
{
    std::string_view name;
    Component& (*attach)(SceneObject&); // adds the component unless the object has it
    void (*reset)(Component&);          // for UIManager::OpenScreen; null if Reset needs arguments
};

const ScreenClass* FindScreenClass(std::string_view name);
std::span<const ScreenClass* const> GetScreenClasses();

struct ScreenClassEntry
{
    explicit ScreenClassEntry(const ScreenClass& screen);
};

template <class T>
constexpr auto FindReset() -> void (*)(Component&)
{
    if constexpr (requires(T& screen) { screen.Reset(); })
        return [](Component& screen) { static_cast<T&>(screen).Reset(); };
    else
        return nullptr;
}

template <class T>
inline constexpr ScreenClass ScreenClassOf{
    ClassName<T>(), [](SceneObject& object) -> Component& { return object.GetOrAddComponent<T>(); }, FindReset<T>()};

#define LANTERN_SCREEN(CLASS) static const ::lantern::ScreenClassEntry s_##CLASS##Entry(::lantern::ScreenClassOf<CLASS>)

} // namespace lantern
