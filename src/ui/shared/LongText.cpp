#include "ui/shared/LongText.h"

#include "engine/ui/Layouts.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

namespace lantern {

namespace {
constexpr float Margin = 50;
} // namespace

void ShowLongText(SceneObject& scrollView, std::string text)
{
    auto& label = FindWidget<Text>(scrollView, "Viewport/Content/Text");
    label.SetText(std::move(text));
    auto& view = *scrollView.GetComponent<ScrollView>();
    view.SetContentLength(label.GetTextHeight() + Margin);
    view.ScrollTo(0, 0.05f);
}

} // namespace lantern
