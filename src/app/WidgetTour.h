// Test page with every widget, to try them with a finger or from a script.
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
    void AddToCount(int amount);

    WeakRef<Text> m_countText;
    WeakRef<Text> m_pageText;
    WeakRef<SceneObject> m_lantern;
    WeakRef<Joystick> m_stick;
    WeakRef<ScrollView> m_pages;
    int m_count = 0;
    float m_hold = -1; // seconds until the held button repeats; negative while it isn't held
};

} // namespace lantern
