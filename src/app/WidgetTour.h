// A panel with every widget, to try them out with a finger or from a script.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

namespace lantern {

class Joystick;
class ScrollView;
class Text;

class WidgetTour : public Component
{
public:
    static void Open();

    void OnCreate() override;
    void OnUpdate() override;

private:
    void OpenTab(int tab);
    void BindControls();
    void BindLists();
    void Count(int by);

    Ref<Text> m_countText;
    Ref<Text> m_pageText;
    Ref<SceneObject> m_lantern;
    Ref<Joystick> m_stick;
    Ref<ScrollView> m_pages;
    int m_count = 0;
    float m_hold = -1; // until the next step of the held button; less than 0 while it is not held
};

} // namespace lantern
