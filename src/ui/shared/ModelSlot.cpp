#include "ui/shared/ModelSlot.h"

#include "core/constants/Assets.h"
#include "engine/scene/SceneObject.h"

namespace lantern {

AnimatedModel& ShowModel(SceneObject& slot, std::string_view name)
{
    auto& model = slot.GetOrAddComponent<AnimatedModel>();
    const SkeletalModel* shown = name.empty() ? nullptr : ModelLibrary::Get().Find(name);
    if (model.GetModel() == shown) // keeps moving
        return model;
    model.SetModel(shown);
    model.Play(GameConstants::AnimIdle, true);
    return model;
}

void PlayOnce(AnimatedModel& model, std::string_view clip)
{
    model.Play(clip, false);
    model.Queue(GameConstants::AnimIdle, true);
}

} // namespace lantern
