// A button that can't be used for a while, and the finger that is still on it.
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layouts.h"
#include "GameFixture.h"

namespace lantern {
namespace {

TEST_F(GameFixture, AButtonThatTurnsGreyUnderTheFingerIsNotLeftPressed)
{
    SceneObject& object = Layouts::Get().Create("Items/SummonButton", Scene::Get().GetRoot());
    auto& button = *object.GetComponent<Button>();
    const Image& paper = *object.GetComponent<Image>();
    SceneObject& cover = FindChild(object, "Dimmed");
    cover.SetActive(false);
    const Sprite* lit = paper.GetSprite();

    button.OnPress({});
    EXPECT_NE(paper.GetSprite(), lit);
    cover.SetActive(true);
    button.OnRelease({});
    EXPECT_NE(paper.GetSprite(), lit);
    cover.SetActive(false);
    EXPECT_EQ(paper.GetSprite(), lit);
}

} // namespace
} // namespace lantern
