// Base of all components that drive a layout: screens, rows, small widgets. OnCreate finds children by path; pointers
// to them stay valid as long as the view.
//
//     void UIPopupPostItem::OnCreate()
//     {
//         m_name = &Find<Text>("TextName");
//         Bind("btnReceive", &UIPopupPostItem::OnClickReceive); // a function or a task
//     }
#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

#include <functional>
#include <string>
#include <string_view>

namespace lantern {

class View : public Component
{
public:
    // A missing child is logged once, and an empty object is returned instead.
    SceneObject& Find(std::string_view path) const { return FindChild(GetObject(), path); }
    template <class T>
    T& Find(std::string_view path) const
    {
        return FindWidget<T>(GetObject(), path);
    }

    // For what is set once or seldom; keep a pointer to what changes often.
    void SetShown(std::string_view path, bool shown) const { Find(path).SetActive(shown); }
    void SetText(std::string_view path, std::string text) const { Find<Text>(path).SetText(std::move(text)); }

    // For rows and cards that are buttons themselves.
    void SetOnClick(std::function<void()> handler) const
    {
        GetObject().GetOrAddComponent<Button>().SetOnClick(std::move(handler));
    }

protected:
    // Calls the member function with these arguments when the child is tapped. A task isn't awaited.
    template <class Self, class Result, class... Parameters, class... Arguments>
    void Bind(std::string_view path, Result (Self::*handler)(Parameters...), Arguments... arguments)
    {
        Find(path).template GetOrAddComponent<Button>().SetOnClick(
            [this, handler, arguments...] { (static_cast<Self*>(this)->*handler)(arguments...); });
    }
};

} // namespace lantern
