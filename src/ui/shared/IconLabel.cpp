#include "ui/shared/IconLabel.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"

namespace lantern {

void CentreIconLabel(const SceneObject& button)
{
    constexpr float Gap = 8;
    constexpr float Edges = 32; // of the button, that stay free
    SceneObject* icon = button.Find("Icon");
    SceneObject* label = button.Find("Text");
    Text* text = label ? label->GetComponent<Text>() : nullptr;
    if (!text)
        return;
    const float iconWidth = icon && icon->IsActiveSelf() ? icon->GetSize().x + Gap : 0;
    label->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    label->SetSizeDelta({button.GetSize().x - Edges - iconWidth, label->GetSize().y});
    const float textWidth = text->GetTextSize().x; // it gets smaller to fit
    label->SetX(iconWidth / 2);
    if (iconWidth > 0)
        icon->SetX(-(textWidth + Gap) / 2);
}

} // namespace lantern
