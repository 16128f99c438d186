#include "engine/ui/Blueprint.h"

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

std::map<std::string, LayoutPartMaker, std::less<>>& PartMakers()
{
    static std::map<std::string, LayoutPartMaker, std::less<>> makers;
    return makers;
}

void AddPart(SceneObject& object, const LayoutPart& part)
{
    const auto maker = PartMakers().find(part.name);
    if (maker != PartMakers().end())
        maker->second(object, part);
    else
        LogProblem("Layouts use the part \"" + part.name + "\", which nobody makes.");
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

void RegisterLayoutPart(std::string name, LayoutPartMaker maker)
{
    PartMakers()[std::move(name)] = std::move(maker);
}

// --- the tree ---

const BlueprintNode* BlueprintNode::Find(std::string_view path) const
{
    const size_t slash = path.find('/');
    const auto child = std::ranges::find(children, path.substr(0, slash), &BlueprintNode::name);
    if (child == children.end())
        return nullptr;
    return slash == std::string_view::npos ? &*child : child->Find(path.substr(slash + 1));
}

BlueprintNode& BlueprintNode::FindOrAdd(std::string_view path)
{
    const size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    auto child = std::ranges::find(children, first, &BlueprintNode::name);
    if (child == children.end()) {
        child = children.emplace(child);
        child->name = first;
    }
    return slash == std::string_view::npos ? *child : child->FindOrAdd(path.substr(slash + 1));
}

// --- objects ---

// It joins the scene when it is complete, so that its components find all of it in OnCreate.
SceneObject& BlueprintNode::Create(SceneObject& parent) const
{
    auto object = std::make_unique<SceneObject>(name);
    object->BeginBuild();
    Fill(*object);
    SceneObject& added = parent.AddChild(std::move(object));
    added.EndBuild();
    return added;
}

void BlueprintNode::Fill(SceneObject& object) const
{
    Shape(object, nullptr);
    for (const BlueprintNode& child : children)
        child.Fill(object.AddChild(child.name));
}

void BlueprintNode::Update(SceneObject& object, const BlueprintNode& old) const
{
    Shape(object, &old);
    for (const BlueprintNode& child : children) {
        SceneObject* existing = object.Find(child.name);
        if (const BlueprintNode* before = old.Find(child.name); existing && before)
            child.Update(*existing, *before);
        else if (!existing)
            child.Create(object);
    }
}

void BlueprintNode::Shape(SceneObject& object, const BlueprintNode* old) const
{
    const auto changed = [old, this](auto member) { return !old || old->*member != this->*member; };

    if (changed(&BlueprintNode::place)) {
        object.SetAnchors(place.anchorMin, place.anchorMax);
        object.SetPivot(place.pivot);
        object.SetSizeDelta(place.size);
        object.SetPosition(place.middle + (place.pivot - Vec2{0.5f, 0.5f}) * place.size);
        object.SetScale({place.scale.x, place.scale.y, 1});
        object.SetRotation({0, 0, place.turn});
        object.SetOpacity(place.opacity);
    }
    if (changed(&BlueprintNode::active))
        object.SetActive(active);
    if (shade && changed(&BlueprintNode::shade)) {
        auto& slope = object.GetOrAddComponent<Slope>();
        slope.SetColour(shade->colour);
        slope.SetStops(shade->stops);
    }
    if (picture && changed(&BlueprintNode::picture)) {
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
        image.SetSolid(picture->solid);
        image.SetBlend(picture->light ? Blend::Additive : Blend::Normal);
    }
    if (words && changed(&BlueprintNode::words)) {
        auto& text = object.GetOrAddComponent<Text>();
        text.SetLook(words->look);
        text.SetColour(words->colour);
        if (!old || !old->words || old->words->text != words->text || old->words->label != words->label)
            text.SetText(words->label.empty() ? words->text : FindText(words->label));
    }
    if (button && changed(&BlueprintNode::button))
        object.GetOrAddComponent<Button>().SetNumber(*button);
    if (button && picture && !picture->pressed.empty())
        object.GetOrAddComponent<Button>().SetPressedSprite(FindSprite(picture->pressed));
    if (list && changed(&BlueprintNode::list))
        object.GetOrAddComponent<ListLayout>().SetOrder(*list);
    if (field && changed(&BlueprintNode::field)) {
        auto& input = object.GetOrAddComponent<InputField>();
        input.SetLimit(field->limit);
        input.SetDigitsOnly(field->digits);
        input.SetReadOnly(field->readOnly);
    }
    if (field && picture && !picture->pressed.empty())
        object.GetOrAddComponent<InputField>().SetWritingSprite(FindSprite(picture->pressed));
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
