#include "app/FirstScene.h"

#include "app/TitlePicture.h"
#include "app/WidgetTour.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Scene.h"
#include "engine/sound/Mixer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layouts.h"

namespace lantern {

void OpenFirstScene()
{
    SceneObject& title = Scene::Get().GetRoot().AddChild("Title");
    title.SetAnchors({0, 0}, {1, 1});
    title.AddComponent<TitlePicture>();

    SceneObject& name = title.AddChild("Name");
    name.SetY(600);
    name.SetSizeDelta({900, 420});
    name.AddComponent<Image>().SetSprite(SpriteAtlas::Get("Lobby").Find("TitleENG"));
    name.SetScale(0.6f);
    name.SetOpacity(0);
    Tween::Fade(name, 1, 0.4f);
    Tween::Scale(name, 1, 0.7f, Ease::OutBounce);

    SceneObject& tour = Layouts::Get().Create("Common/WidgetTourButton", title);
    FindWidget<Button>(tour, "Button").SetOnClick(&WidgetTour::Open);

    Mixer::Get().PlayMusic("BGM_TITLE");
}

} // namespace lantern
