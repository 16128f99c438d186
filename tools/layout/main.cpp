// layout NAME PICTURE.png [WIDTHxHEIGHT]: renders a layout of assets/ui into a PNG, with sample texts and with lists
// full of rows.
#include "engine/draw/Texture.h"
#include "engine/draw/Window.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Scene.h"
#include "engine/scene3d/AnimatedModel.h"
#include "engine/ui/LayoutNode.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "tables/TableManager.h"
#include "ui/WidgetSetup.h"

#include <cstdio>

namespace lantern {
namespace {

void FillWithSamples(SceneObject& object, const LayoutNode& node)
{
    if (Text* text = object.GetComponent<Text>(); text && text->GetText().empty())
        text->SetText(node.sample);
    if (!node.sample.empty() && !node.text)
        object.AddChild("Model").AddComponent<AnimatedModel>().SetModel(ModelLibrary::Get().Find(node.sample));
    if (auto* list = object.GetComponent<RecyclingList>())
        list->SetItemCount(50);
    for (const LayoutNode& child : node.children)
        FillWithSamples(*object.Find(child.name), child);

    const auto* list = object.GetComponent<ListLayout>();
    if (!list || node.children.size() != 1 || !object.GetParent()->GetParent()->GetComponent<ScrollView>())
        return;
    object.SetSizeDelta(object.GetParent()->GetSize()); // so that rows are visible in lists that grow from their end
    for (int i = 1; i < 40; ++i)
        FillWithSamples(Layouts::Get().Clone(*object.Find(node.children[0].name)), node.children[0]);
}

Bitmap Render(const std::string& name, int width, int height)
{
    Window& window = Window::Get();
    window.Open({.width = width, .height = height, .headless = true});
    Texture::SetSynchronousLoading(true);
    Tables().Load(LanguageType::ENG);
    SetUpWidgets();
    SceneObject& root = Scene::Get().GetRoot();
    window.BeginFrame();
    root.SetSizeDelta(window.GetView().size);
    SceneObject& screen = Layouts::Get().Create(name, root);
    if (const auto layout = Layouts::Get().Find(name))
        FillWithSamples(screen, *layout);
    for (int i = 0; i < 5; ++i)
        Tween::Update(1); // finishes all animations
    Scene::Get().LateUpdate();
    Scene::Get().Draw(window.BeginFrame());
    return window.CaptureFrame();
}

} // namespace
} // namespace lantern

int main(int argc, char** argv)
{
    int width = 1080;
    int height = 1920;
    if (argc < 3 || (argc > 3 && std::sscanf(argv[3], "%dx%d", &width, &height) != 2)) {
        std::fputs("Usage: layout NAME PICTURE.png [WIDTHxHEIGHT], such as: layout Popup/UIPopupPost post.png\n",
                   stderr);
        return 2;
    }
    const lantern::Bitmap bitmap = lantern::Render(argv[1], width, height);
    lantern::Scene::Get().Clear();
    return lantern::SaveBitmap(bitmap, argv[2]) ? 0 : 1;
}
