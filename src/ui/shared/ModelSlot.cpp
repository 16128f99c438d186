#include "ui/shared/ModelSlot.h"

#include "core/constants/Assets.h"
#include "engine/scene/SceneObject.h"

namespace lantern {

AnimatedModel& ShowModel(SceneObject& place, std::string_view model)
{
    auto& figure = place.GetOrAddComponent<AnimatedModel>();
    figure.SetModel(model.empty() ? nullptr : ModelLibrary::Get().Find(model));
    figure.Play(GameConstants::AnimIdle, true);
    return figure;
}

void PlayOnce(AnimatedModel& figure, std::string_view clip)
{
    figure.Play(clip, false);
    figure.Queue(GameConstants::AnimIdle, true);
}

} // namespace lantern
