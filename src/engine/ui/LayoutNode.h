// A layout in memory: what stands where, ready to be made into scene objects as often as one likes.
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

// A behaviour that a layout gives to an object: "RotationObject(Z 100)".
struct LayoutPart
{
    std::string name;
    std::vector<std::string> values;

    bool operator==(const LayoutPart&) const = default;
    float GetNumber(size_t index, float otherwise) const;
};

// Adds the behaviour to an object. The game registers those that layouts may use.
using LayoutPartFactory = std::function<void(SceneObject&, const LayoutPart&)>;
void RegisterLayoutPart(std::string name, LayoutPartFactory factory);

struct LayoutPlace
{
    Vec2 middle; // from the middle between the anchors
    Vec2 size;
    Vec2 anchorMin{0, 0}; // it fills its parent
    Vec2 anchorMax{1, 1};
    Vec2 pivot{0.5f, 0.5f};
    Vec2 scale{1, 1};
    float turn = 0;
    float opacity = 1;
    bool operator==(const LayoutPlace&) const = default;
};

struct LayoutPicture
{
    std::string sprite; // by name; "white" is a plain box
    std::string pressed;
    Colour colour;
    Sprite::Insets margins;
    float spriteScale = 1;
    std::optional<FillFrom> fillFrom;
    bool light = false;
    bool cover = false;
    bool solid = false;
    bool operator==(const LayoutPicture&) const = default;
};

struct LayoutWords
{
    std::string text;
    std::string label; // name of a text of the game
    Colour colour;
    Text::Look look;
    bool operator==(const LayoutWords&) const = default;
};

struct LayoutGradient
{
    Colour colour;
    std::vector<Gradient::Stop> stops;
    bool operator==(const LayoutGradient&) const = default;
};

struct LayoutField
{
    size_t limit = 0;
    bool digits = false;
    bool readOnly = false;
    bool operator==(const LayoutField&) const = default;
};

struct LayoutNode
{
    std::string name;
    bool active = true;
    LayoutPlace place;
    std::optional<LayoutPicture> picture;
    std::optional<LayoutWords> words;
    std::optional<LayoutGradient> gradient;
    std::optional<int> button; // its number
    std::optional<LayoutField> field;
    std::optional<ListLayout::Arrangement> list;
    std::optional<bool> scroll;                      // sideways?
    std::optional<ListLayout::Arrangement> recycled; // a scroll view with as many rows as one can see
    bool slider = false;
    bool joystick = false;
    bool clip = false;
    bool block = false;
    std::vector<LayoutPart> parts;
    std::string sample;     // what stands there in a picture of the layout alone
    std::string labelStyle; // of the label, when a button gets one

    std::vector<LayoutNode> children;

    const LayoutNode* Find(std::string_view path) const;
    LayoutNode& FindOrAdd(std::string_view path);

    // Makes the object and all below it, under `parent`.
    SceneObject& Create(SceneObject& parent) const;
    // Brings an object that was made from `old` up to date, without touching what did not change.
    void Update(SceneObject& object, const LayoutNode& old) const;

private:
    void Fill(SceneObject& object) const;
    void Shape(SceneObject& object, const LayoutNode* old) const;
};

} // namespace lantern
