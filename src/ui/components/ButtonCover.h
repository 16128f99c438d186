// Disabled state of a button, card or row, while this cover is active. Buttons turn grey with their labels; the others
// are shaded. A disabled button can still be tapped, and then explains why.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

#include <vector>

namespace lantern {

class Image;
class SceneObject;
class Text;
struct Sprite;

class ButtonCover : public Component
{
public:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    struct Label
    {
        Text* text;
        Colour colour;
    };
    void FindLabels(const SceneObject& object);

    Image* m_button = nullptr; // null for cards and rows
    const Sprite* m_enabledSprite = nullptr;
    std::vector<Label> m_labels;
};

} // namespace lantern
