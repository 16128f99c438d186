#include "ui/messages/UIScreenFade.h"

#include "engine/motion/Tween.h"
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

} // namespace lantern
