// A parsed layout: a tree of nodes, from which scene objects are created.
#pragma once

#include "engine/scene/Geometry.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Gradient.h"
#include "engine/ui/Image.h"
#include "engine/ui/ListLayout.h"
#include "engine/ui/Text.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

// A component that a layout adds to an object, such as "RotationObject(Z 100)".
struct LayoutComponent
{
    std::string name;
    std::vector<std::string> values;

    bool operator==(const LayoutComponent&) const = default;
    float GetNumber(size_t index, float defaultValue) const;
};

// Adds the component to an object. The game registers those that layouts may use.
using LayoutComponentFactory = std::function<void(SceneObject&, const LayoutComponent&)>;
void RegisterLayoutComponent(std::string name, LayoutComponentFactory factory);

struct TransformSettings
{
    Vec2 middle; // relative to that of the anchors
    Vec2 size;
    Vec2 anchorMin{0, 0}; // fills its parent by default
    Vec2 anchorMax{1, 1};
    Vec2 pivot{0.5f, 0.5f};
    Vec2 scale{1, 1};
    float rotation = 0;
    float opacity = 1;
    bool operator==(const TransformSettings&) const = default;
};

struct ImageSettings
{
    std::string sprite; // "white" is a plain box
    std::string pressed;
    Colour colour;
    Sprite::Insets margins;
    float spriteScale = 1;
    std::optional<FillFrom> fillFrom;
    bool additive = false;
    bool cover = false;
    bool opaque = false;
    bool operator==(const ImageSettings&) const = default;
};

struct TextSettings
{
    std::string text;
    std::string label; // name of a translated text, in place of `text`
    Colour colour;
    Text::Look look;
    bool operator==(const TextSettings&) const = default;
};

struct GradientSettings
{
    Colour colour;
    std::vector<Gradient::Stop> stops;
    bool operator==(const GradientSettings&) const = default;
};

struct InputSettings
{
    size_t limit = 0; // UTF-16 code units; 0: none
    bool digits = false;
    bool readOnly = false;
    bool operator==(const InputSettings&) const = default;
};

struct LayoutNode
{
    std::string name;
    bool active = true;
    TransformSettings transform;
    std::optional<ImageSettings> image;
    std::optional<TextSettings> text;
    std::optional<GradientSettings> gradient;
    std::optional<int> button; // its number
    Sprite::Insets hitMargins; // of a button
    std::optional<InputSettings> input;
    std::optional<ListLayout::Arrangement> list;
    std::optional<bool> scroll;                      // a ScrollView; true: horizontal
    std::optional<ListLayout::Arrangement> recycled; // a RecyclingList
    bool slider = false;
    bool joystick = false;
    bool clip = false;                       // cuts off its children
    bool block = false;                      // stops taps from reaching what is behind
    std::vector<LayoutComponent> components; // attribute "parts"
    std::string sample;                      // text or model that only the layout tool shows
    std::string labelStyle;                  // of a button's text

    std::vector<LayoutNode> children;

    const LayoutNode* Find(std::string_view path) const;
    LayoutNode& FindOrAdd(std::string_view path);

    // Creates the object with its subtree, as a child of `parent`.
    SceneObject& Create(SceneObject& parent) const;
    // Applies to an object that was created from `old` only the settings that have changed.
    void Update(SceneObject& object, const LayoutNode& old) const;

private:
    void Build(SceneObject& object) const;
    void Apply(SceneObject& object, const LayoutNode* old) const;
};

} // namespace lantern
