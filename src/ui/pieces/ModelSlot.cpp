#include "ui/pieces/ModelSlot.h"

#include "core/constants/Assets.h"
#include "engine/scene/SceneObject.h"

namespace lantern {

Figure& ShowModel(SceneObject& place, std::string_view model)
{
    auto& figure = place.GetOrAddComponent<Figure>();
    figure.SetModel(model.empty() ? nullptr : FigureLibrary::Get().Find(model));
    figure.Play(GameConstants::AnimIdle, true);
    return figure;
}

void PlayOnce(Figure& figure, std::string_view clip)
{
    figure.Play(clip, false);
    figure.Queue(GameConstants::AnimIdle, true);
}

} // namespace lantern
