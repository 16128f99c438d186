#include "engine/ui/LayoutNode.h"

#include "engine/device/Log.h"
#include "engine/ui/Button.h"
#include "engine/ui/Clip.h"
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

// --- behaviours ---

namespace {

std::map<std::string, LayoutPartFactory, std::less<>>& PartFactories()
{
    static std::map<std::string, LayoutPartFactory, std::less<>> factories;
    return factories;
}

void AddPart(SceneObject& object, const LayoutPart& part)
{
    const auto maker = PartFactories().find(part.name);
    if (maker != PartFactories().end())
        maker->second(object, part);
    else
        LogProblem("Layouts use the unknown component \"" + part.name + "\".");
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

float LayoutPart::GetNumber(size_t index, float otherwise) const
{
    float number = otherwise;
    if (index < values.size())
        std::from_chars(values[index].data(), values[index].data() + values[index].size(), number);
    return number;
}

void RegisterLayoutPart(std::string name, LayoutPartFactory factory)
{
    PartFactories()[std::move(name)] = std::move(factory);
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

// It joins the scene when it is complete, so that its components find all of it in OnCreate.
SceneObject& LayoutNode::Create(SceneObject& parent) const
{
    auto object = std::make_unique<SceneObject>(name);
    object->BeginBuild();
    Fill(*object);
    SceneObject& added = parent.AddChild(std::move(object));
    added.EndBuild();
    return added;
}

void LayoutNode::Fill(SceneObject& object) const
{
    Shape(object, nullptr);
    for (const LayoutNode& child : children)
        child.Fill(object.AddChild(child.name));
}

void LayoutNode::Update(SceneObject& object, const LayoutNode& old) const
{
    Shape(object, &old);
    for (const LayoutNode& child : children) {
        SceneObject* existing = object.Find(child.name);
        if (const LayoutNode* before = old.Find(child.name); existing && before)
            child.Update(*existing, *before);
        else if (!existing)
            child.Create(object);
    }
}

void LayoutNode::Shape(SceneObject& object, const LayoutNode* old) const
{
    const auto changed = [old, this](auto member) { return !old || old->*member != this->*member; };

    if (changed(&LayoutNode::place)) {
        object.SetAnchors(place.anchorMin, place.anchorMax);
        object.SetPivot(place.pivot);
        object.SetSizeDelta(place.size);
        object.SetPosition(place.middle + (place.pivot - Vec2{0.5f, 0.5f}) * place.size);
        object.SetScale({place.scale.x, place.scale.y, 1});
        object.SetRotation({0, 0, place.turn});
        object.SetOpacity(place.opacity);
    }
    if (changed(&LayoutNode::active))
        object.SetActive(active);
    if (gradient && changed(&LayoutNode::gradient)) {
        auto& component = object.GetOrAddComponent<Gradient>();
        component.SetColour(gradient->colour);
        component.SetStops(gradient->stops);
    }
    if (picture && changed(&LayoutNode::picture)) {
        auto& image = object.GetOrAddComponent<Image>();
        if (picture->sprite == "white")
            image.SetPlain();
        else
            image.SetSprite(FindSprite(picture->sprite));
        image.SetColour(picture->colour);
        image.SetMargins(picture->margins);
        image.SetSpriteScale(picture->spriteScale);
        image.SetFillFrom(picture->fillFrom.value_or(FillFrom::Left));
        image.SetCover(picture->cover);
        image.SetOpaque(picture->solid);
        image.SetBlend(picture->light ? Blend::Additive : Blend::Normal);
    }
    if (words && changed(&LayoutNode::words)) {
        auto& text = object.GetOrAddComponent<Text>();
        text.SetLook(words->look);
        text.SetColour(words->colour);
        if (!old || !old->words || old->words->text != words->text || old->words->label != words->label)
            text.SetText(words->label.empty() ? words->text : FindText(words->label));
    }
    if (button && changed(&LayoutNode::button))
        object.GetOrAddComponent<Button>().SetNumber(*button);
    if (button && picture && !picture->pressed.empty())
        object.GetOrAddComponent<Button>().SetPressedSprite(FindSprite(picture->pressed));
    if (list && changed(&LayoutNode::list))
        object.GetOrAddComponent<ListLayout>().SetOrder(*list);
    if (field && changed(&LayoutNode::field)) {
        auto& input = object.GetOrAddComponent<InputField>();
        input.SetLimit(field->limit);
        input.SetDigitsOnly(field->digits);
        input.SetReadOnly(field->readOnly);
    }
    if (field && picture && !picture->pressed.empty())
        object.GetOrAddComponent<InputField>().SetFocusSprite(FindSprite(picture->pressed));
    if (old)
        return;
    if (scroll)
        object.AddComponent<ScrollView>(*scroll);
    if (recycled)
        object.AddComponent<RecyclingList>().SetOrder(*recycled);
    if (slider)
        object.AddComponent<Slider>();
    if (joystick)
        object.AddComponent<Joystick>();
    if (clip)
        object.AddComponent<Clip>();
    if (block)
        object.AddComponent<TouchBlock>();
    for (const LayoutPart& part : parts)
        AddPart(object, part);
}

} // namespace lantern
