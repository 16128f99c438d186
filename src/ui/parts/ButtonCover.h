// What lies over something that can't be used now: a shade over cards and rows. A button of paper turns grey instead,
// with its words, for as long as the cover is shown. It still answers a tap, and says why.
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
    struct Word
    {
        Text* text;
        Colour colour;
    };
    void FindWords(const SceneObject& object);

    Image* m_paper = nullptr; // of the button; none for everything else
    const Sprite* m_sprite = nullptr;
    std::vector<Word> m_words;
};

} // namespace lantern
