#include "engine/ui/LayoutNode.h"

#include "engine/device/Log.h"
#include "engine/ui/Button.h"
#include "engine/ui/ClipMask.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/WidgetSources.h"

#include <algorithm>
#include <charconv>
#include <map>

namespace lantern {

// --- components ---

namespace {

std::map<std::string, LayoutComponentFactory, std::less<>>& ComponentFactories()
{
    static std::map<std::string, LayoutComponentFactory, std::less<>> factories;
    return factories;
}

void AddLayoutComponent(SceneObject& object, const LayoutComponent& component)
{
    const auto factory = ComponentFactories().find(component.name);
    if (factory != ComponentFactories().end())
        factory->second(object, component);
    else
        LogProblem("Layouts use the unknown component \"" + component.name + "\".");
}

std::string FindText(const std::string& name)
{
    const auto& find = WidgetSources::Get().text;
    return find ? find(name) : name;
}

const Sprite* FindSprite(const std::string& name)
{
    const auto& find = WidgetSources::Get().sprite;
    return find && !name.empty() ? find(name) : nullptr;
}

} // namespace

float LayoutComponent::GetNumber(size_t index, float defaultValue) const
{
    float number = defaultValue;
    if (index < values.size())
        std::from_chars(values[index].data(), values[index].data() + values[index].size(), number);
    return number;
}

void RegisterLayoutComponent(std::string name, LayoutComponentFactory factory)
{
    ComponentFactories()[std::move(name)] = std::move(factory);
}

// --- the tree ---

const LayoutNode* LayoutNode::Find(std::string_view path) const
{
    const size_t slash = path.find('/');
    const auto child = std::ranges::find(children, path.substr(0, slash), &LayoutNode::name);
    if (child == children.end())
        return nullptr;
    return slash == std::string_view::npos ? &*child : child->Find(path.substr(slash + 1));
}

LayoutNode& LayoutNode::FindOrAdd(std::string_view path)
{
    const size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    auto child = std::ranges::find(children, first, &LayoutNode::name);
    if (child == children.end()) {
        child = children.emplace(child);
        child->name = first;
    }
    return slash == std::string_view::npos ? *child : child->FindOrAdd(path.substr(slash + 1));
}

// --- objects ---

// The object joins the scene when it is complete, so that components find all children in OnCreate.
SceneObject& LayoutNode::Create(SceneObject& parent) const
{
    auto object = std::make_unique<SceneObject>(name);
    object->BeginBuild();
    Build(*object);
    SceneObject& added = parent.AddChild(std::move(object));
    added.EndBuild();
    return added;
}

void LayoutNode::Build(SceneObject& object) const
{
    Apply(object, nullptr);
    for (const LayoutNode& child : children)
        child.Build(object.AddChild(child.name));
}

void LayoutNode::Update(SceneObject& object, const LayoutNode& old) const
{
    Apply(object, &old);
    for (const LayoutNode& child : children) {
        SceneObject* existing = object.Find(child.name);
        if (const LayoutNode* oldChild = old.Find(child.name); existing && oldChild)
            child.Update(*existing, *oldChild);
        else if (!existing)
            child.Create(object);
    }
}

void LayoutNode::Apply(SceneObject& object, const LayoutNode* old) const
{
    const auto changed = [old, this](auto member) { return !old || old->*member != this->*member; };

    if (changed(&LayoutNode::transform)) {
        object.SetAnchors(transform.anchorMin, transform.anchorMax);
        object.SetPivot(transform.pivot);
        object.SetSizeDelta(transform.size);
        object.SetPosition(transform.middle + (transform.pivot - Vec2{0.5f, 0.5f}) * transform.size);
        object.SetScale({transform.scale.x, transform.scale.y, 1});
        object.SetRotation({0, 0, transform.rotation});
        object.SetOpacity(transform.opacity);
    }
    if (changed(&LayoutNode::active))
        object.SetActive(active);
    if (gradient && changed(&LayoutNode::gradient)) {
        auto& component = object.GetOrAddComponent<Gradient>();
        component.SetColour(gradient->colour);
        component.SetStops(gradient->stops);
    }
    if (image && changed(&LayoutNode::image)) {
        auto& component = object.GetOrAddComponent<Image>();
        if (image->sprite == "white")
            component.SetPlain();
        else
            component.SetSprite(FindSprite(image->sprite));
        component.SetColour(image->colour);
        component.SetMargins(image->margins);
        component.SetSpriteScale(image->spriteScale);
        component.SetFillFrom(image->fillFrom.value_or(FillFrom::Left));
        component.SetCover(image->cover);
        component.SetOpaque(image->opaque);
        component.SetBlend(image->additive ? Blend::Additive : Blend::Normal);
    }
    if (text && changed(&LayoutNode::text)) {
        auto& component = object.GetOrAddComponent<Text>();
        component.SetLook(text->look);
        component.SetColour(text->colour);
        if (!old || !old->text || old->text->text != text->text || old->text->label != text->label)
            component.SetText(text->label.empty() ? text->text : FindText(text->label));
    }
    if (button && changed(&LayoutNode::button))
        object.GetOrAddComponent<Button>().SetNumber(*button);
    if (button && changed(&LayoutNode::hitMargins))
        object.GetOrAddComponent<Button>().SetHitMargins(hitMargins);
    if (button && image && !image->pressed.empty())
        object.GetOrAddComponent<Button>().SetPressedSprite(FindSprite(image->pressed));
    if (list && changed(&LayoutNode::list))
        object.GetOrAddComponent<ListLayout>().SetArrangement(*list);
    if (input && changed(&LayoutNode::input)) {
        auto& component = object.GetOrAddComponent<InputField>();
        component.SetLimit(input->limit);
        component.SetDigitsOnly(input->digits);
        component.SetReadOnly(input->readOnly);
    }
    if (input && image && !image->pressed.empty())
        object.GetOrAddComponent<InputField>().SetFocusSprite(FindSprite(image->pressed));
    if (old)
        return;
    if (scroll)
        object.AddComponent<ScrollView>(*scroll);
    if (recycled)
        object.AddComponent<RecyclingList>().SetArrangement(*recycled);
    if (slider)
        object.AddComponent<Slider>();
    if (joystick)
        object.AddComponent<Joystick>();
    if (clip)
        object.AddComponent<ClipMask>();
    if (block)
        object.AddComponent<TouchBlock>();
    for (const LayoutComponent& component : components)
        AddLayoutComponent(object, component);
}

} // namespace lantern
