#include "engine/script/SceneSearch.h"

#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/InputField.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/Text.h"

#include <fmt/format.h>

namespace lantern {

namespace {

// Visits all objects in the order in which they are drawn.
template <class Function>
void Walk(SceneObject& object, const Function& visit)
{
    visit(object);
    for (size_t i = 0; i < object.GetChildren().size(); ++i)
        Walk(*object.GetChildren()[i], visit);
}

bool HasPath(const SceneObject& object, std::string_view path)
{
    for (const SceneObject* ancestor = &object; ancestor; ancestor = ancestor->GetParent()) {
        if (!path.ends_with(ancestor->GetName()))
            return false;
        path.remove_suffix(ancestor->GetName().size());
        if (path.empty())
            return true;
        if (path.back() != '/')
            return false;
        path.remove_suffix(1);
    }
    return false;
}

struct Found
{
    SceneObject* shown = nullptr;
    SceneObject* hidden = nullptr;
};

Found Search(std::string_view path)
{
    Found found;
    Walk(Scene::Get().GetRoot(), [&](SceneObject& object) {
        if (HasPath(object, path))
            (object.IsActive() ? found.shown : found.hidden) = &object;
    });
    return found;
}

// The object or an ancestor that reacts to taps: a tap on a button's label hits the button.
const SceneObject* FindListener(const SceneObject& object)
{
    for (const SceneObject* ancestor = &object; ancestor; ancestor = ancestor->GetParent())
        if (ancestor->GetComponent<PointerTarget>())
            return ancestor;
    return nullptr;
}

std::string RemoveTags(const std::string& text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        const size_t end = text[i] == '<' ? text.find('>', i) : std::string::npos;
        if (end == std::string::npos)
            plain += text[i];
        else
            i = end;
    }
    return plain;
}

void Describe(const SceneObject& object, int depth, std::string& lines)
{
    const std::string text = ReadText(object);
    lines +=
        fmt::format("{:{}}{}{}{}\n", "", depth * 2, object.GetName(), text.empty() ? "" : fmt::format(" \"{}\"", text),
                    object.GetComponent<PointerTarget>() ? " [touch]" : "");
    for (const auto& child : object.GetChildren())
        if (child->IsActive())
            Describe(*child, depth + 1, lines);
}

} // namespace

SceneObject& FindShown(std::string_view path)
{
    const Found found = Search(path);
    if (found.shown)
        return *found.shown;
    if (!found.hidden)
        throw ScriptError(fmt::format("{} doesn't exist.", path));
    const SceneObject* cause = found.hidden;
    while (cause->IsActiveSelf())
        cause = cause->GetParent();
    throw ScriptError(cause == found.hidden ? fmt::format("{} is hidden.", path)
                                            : fmt::format("{} is hidden, because {} is.", path, cause->GetPath()));
}

bool IsShown(std::string_view path)
{
    return Search(path).shown != nullptr;
}

Vec2 FindTapPosition(SceneObject& object)
{
    const SceneObject* listener = FindListener(object);
    if (!listener)
        throw ScriptError(fmt::format("{} doesn't react to taps.", object.GetPath()));
    const Vec2 position = object.GetTransform().Apply(object.GetBox().Middle());
    if (!Window::Get().GetView().GetBox().Contains(position))
        throw ScriptError(fmt::format("{} is outside the window.", object.GetPath()));
    const SceneObject* touched = PointerInput::FindTarget(position);
    if (!touched)
        throw ScriptError(fmt::format("{} is scrolled or cut off.", object.GetPath()));
    if (touched != listener && !touched->IsWithin(object))
        throw ScriptError(fmt::format("{} is covered by {}.", object.GetPath(), touched->GetPath()));
    return position;
}

std::string ReadText(const SceneObject& object)
{
    if (const auto* field = object.GetComponent<InputField>())
        return field->GetText();
    const auto* text = object.GetComponent<Text>();
    return text ? RemoveTags(text->GetText()) : "";
}

bool IsTextShown(std::string_view words)
{
    bool shown = false;
    Walk(Scene::Get().GetRoot(),
         [&](SceneObject& object) { shown |= object.IsActive() && ReadText(object).find(words) != std::string::npos; });
    return shown;
}

std::string DescribeTree(const SceneObject& object)
{
    std::string lines;
    Describe(object, 0, lines);
    return lines;
}

} // namespace lantern
