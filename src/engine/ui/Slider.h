// A slider for a value between 0 and 1. Its child "Fill" is filled up to the value, "Knob" is positioned there.
#pragma once

#include "engine/scene/WeakRef.h"
#include "engine/ui/PointerTarget.h"

#include <functional>

namespace lantern {

class Image;

class Slider : public PointerTarget
{
public:
    float GetValue() const { return m_value; }
    void SetValue(float value); // also calls the handler if the value changes
    void SetOnChange(std::function<void(float)> handler) { m_change = std::move(handler); }

    void OnCreate() override;
    void OnPress(Vec2 position) override { SetFromPosition(position); }
    bool ClaimsDrag(Vec2 delta) override;
    void OnDrag(Vec2 position) override { SetFromPosition(position); }

private:
    void SetFromPosition(Vec2 position);
    void Show();

    std::function<void(float)> m_change;
    WeakRef<Image> m_fill;
    WeakRef<SceneObject> m_knob;
    float m_value = 0;
};

} // namespace lantern
