#include "ui/messages/UIScreenFade.h"

#include "engine/motion/Tween.h"
#include "engine/ui/PointerTarget.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIScreenFade);

void UIScreenFade::Fade(const Colour& colour, float seconds)
{
    Image& cover = Find<Image>("Block/1");
    cover.SetColour(colour);
    Tween::Alpha(cover, 0, seconds, Ease::InSine).OnDone([this] {
        ObjectManager::Instance().UnLoadObject(&GetObject());
    });
}

void UIScreenFade::OnUpdate()
{
    GetObject().GetComponent<TouchBlock>()->SetEnabled(Find<Image>("Block/1").GetColour().a > 0.5f);
}

} // namespace lantern
