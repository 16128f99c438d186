// Scrolls its content, the child "Viewport/Content", vertically or horizontally.
//
// The content's y grows from 0 as a vertical list scrolls down; its x falls from 0 in a horizontal one. Code sets the
// content's length, and may move it by a tween; the view then waits until that ends. Beyond the end it eases back.
#pragma once

#include "engine/scene/WeakRef.h"
#include "engine/ui/PointerTarget.h"

namespace lantern {

class ScrollView : public PointerTarget
{
public:
    explicit ScrollView(bool sideways = false) : m_sideways(sideways) {}

    SceneObject& GetContent() const { return *m_content; }
    bool IsHorizontal() const { return m_sideways; }
    void SetContentLength(float length);
    float GetContentLength() const;
    float GetViewLength() const;

    // How far the view has gone from the beginning.
    float GetScroll() const;
    void SetScroll(float scroll);
    void ScrollTo(float scroll, float seconds);
    float GetMaxScroll() const;                    // as far as it goes
    void ScrollIntoView(const SceneObject& thing); // in the list: it moves as far as it takes to see all of it

    void SetDraggable(bool draggable) { m_draggable = draggable; }
    // Stops only at multiples of this length: pages.
    void SetPageLength(float length) { m_pageLength = length; }
    int GetPage() const;

    void OnCreate() override;
    void OnHide() override;
    void OnLateUpdate() override;
    void OnTouchWithin() override;
    bool ClaimsDrag(Vec2 by) override;
    void OnDrag(Vec2 place) override;
    void OnDragEnd() override;
    bool OnWheel(float steps) override;

private:
    void Move(float scroll);
    void FadeSides() const; // where a strip goes on
    float FindRest() const; // where it settles

    WeakRef<SceneObject> m_viewport;
    WeakRef<SceneObject> m_content;
    bool m_sideways;
    bool m_draggable = true;
    bool m_dragged = false;
    float m_pageLength = 0;
    float m_page = 0;     // the scroll of the page where it settles
    float m_grip = 0;     // the finger's place along the way less the scroll
    float m_speed = 0;    // units a second
    float m_previous = 0; // scroll in the frame before
};

} // namespace lantern
