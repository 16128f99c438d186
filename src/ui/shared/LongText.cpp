#include "ui/shared/LongText.h"

#include "engine/ui/Layouts.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

namespace lantern {

namespace {
constexpr float Margin = 50;
} // namespace

void ShowLongText(SceneObject& list, std::string text)
{
    auto& words = FindWidget<Text>(list, "Viewport/Content/Text");
    words.SetText(std::move(text));
    auto& view = *list.GetComponent<ScrollView>();
    view.SetContentLength(words.GetTextHeight() + Margin);
    view.ScrollTo(0, 0.05f);
}

} // namespace lantern
