// A value between 0 and 1 that a knob shows and changes. Its child "Fill" is filled up to it, "Knob" stands there.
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
    void OnPress(Vec2 place) override { SetFromPlace(place); }
    bool ClaimsDrag(Vec2 by) override;
    void OnDrag(Vec2 place) override { SetFromPlace(place); }

private:
    void SetFromPlace(Vec2 place);
    void Show();

    std::function<void(float)> m_change;
    WeakRef<Image> m_fill;
    WeakRef<SceneObject> m_knob;
    float m_value = 0;
};

} // namespace lantern
