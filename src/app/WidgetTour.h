// A panel with every widget, to try them out with a finger or from a script.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/WeakRef.h"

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

    WeakRef<Text> m_countText;
    WeakRef<Text> m_pageText;
    WeakRef<SceneObject> m_lantern;
    WeakRef<Joystick> m_stick;
    WeakRef<ScrollView> m_pages;
    int m_count = 0;
    float m_hold = -1; // until the next step of the held button; less than 0 while it is not held
};

} // namespace lantern
