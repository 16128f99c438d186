#include "ui/shared/LitButton.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"
#include "ui/shared/TextPalette.h"
#include "ui/SpriteAtlasCache.h"

#include <fmt/format.h>

namespace lantern {

void SetLit(const SceneObject& button, bool bLit)
{
    auto* image = button.GetComponentInChildren<Image>();
    if (!image || !image->GetSprite())
        return;
    const std::string_view name = image->GetSprite()->name; // big_lit, big_unlit_down ...
    const std::string family = fmt::format("{}_{}", name.substr(0, name.find('_')), bLit ? "lit" : "unlit");
    image->SetSprite(GetSprite(family));
    if (auto* target = button.GetComponent<Button>(); target && &image->GetObject() == &button)
        target->SetPressedSprite(GetSprite(family + "_down"));
    if (auto* label = button.GetComponentInChildren<Text>())
        label->SetColour(bLit ? TextPalette::Dark : TextPalette::Cream);
}

void SetReady(SceneObject& button, bool bReady)
{
    FindChild(button, "Noti").SetActive(bReady);
    FindChild(button, "Dimmed").SetActive(!bReady);
}

} // namespace lantern
