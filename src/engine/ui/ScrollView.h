// Scrolls its content, the child "Viewport/Content", vertically or horizontally.
//
// Code sets the content's length, and may scroll by a tween of the content's position, which is y = scroll in a
// vertical list and x = -scroll in a horizontal one. Beyond its ends the content springs back.
#pragma once

#include "engine/scene/WeakRef.h"
#include "engine/ui/PointerTarget.h"

namespace lantern {

class ScrollView : public PointerTarget
{
public:
    explicit ScrollView(bool horizontal = false) : m_horizontal(horizontal) {}

    SceneObject& GetContent() const { return *m_content; }
    bool IsHorizontal() const { return m_horizontal; }
    void SetContentLength(float length);
    float GetContentLength() const;
    float GetViewLength() const;

    // Distance from the beginning.
    float GetScroll() const;
    void SetScroll(float scroll);
    void ScrollTo(float scroll, float seconds);
    // Scrolls with content that has moved by `distance`: it stands still on the screen, also during a drag.
    void FollowContent(float distance);
    float GetMaxScroll() const;
    void ScrollIntoView(const SceneObject& object); // until this object in the content is visible

    void SetDraggable(bool draggable) { m_draggable = draggable; }
    // Snaps to multiples of this length.
    void SetPageLength(float length) { m_pageLength = length; }
    int GetPage() const;

    void OnCreate() override;
    void OnHide() override;
    void OnLateUpdate() override;
    void OnTouchWithin() override;
    bool ClaimsDrag(Vec2 delta) override;
    void OnDrag(Vec2 position) override;
    void OnDragEnd() override;
    bool OnWheel(float steps) override;

private:
    void Move(float scroll);
    void FadeSides() const; // of a horizontal list that continues there
    float GetTargetScroll() const;

    WeakRef<SceneObject> m_viewport;
    WeakRef<SceneObject> m_content;
    bool m_horizontal;
    bool m_draggable = true;
    bool m_dragged = false;
    float m_pageLength = 0;
    float m_pageScroll = 0; // of the page to which it snaps
    float m_dragOffset = 0; // from the scroll to the finger's position
    float m_speed = 0;      // units a second
    float m_lastScroll = 0; // in the last frame
};

} // namespace lantern
