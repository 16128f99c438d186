#include "battle/ModelInfo.h"

#include "core/constants/Assets.h"
#include "core/LogUtil.h"
#include "engine/device/Paths.h"

#include <map>
#include <nlohmann/json.hpp>
#include <string>

namespace lantern {

namespace {
using namespace GameConstants;

constexpr EnumArray<AnimState, std::string_view> ClipNames{{AnimIdle, AnimRun, AnimDamage, AnimStun, AnimWin, AnimDie,
                                                            AnimSkill01, AnimSkill02, AnimSkill03, AnimSkill04,
                                                            AnimSkill05}};
constexpr EnumArray<AnimState, float> DefaultClipSeconds{{1.6f, 0.5f, 0.3f, 1.6f, 1, 0.8f, 0.6f, 0.9f, 1, 1, 1}};

using ModelInfos = std::map<std::string, ModelInfo, std::less<>>;

ModelInfo ReadModel(const nlohmann::json& sizes)
{
    ModelInfo info;
    if (const auto body = sizes.find("body"); body != sizes.end()) {
        info.width = body->at(0);
        info.height = body->at(1);
    }
    const nlohmann::json clips = sizes.value("clips", nlohmann::json::object());
    for (const AnimState state : EnumMembers<AnimState>())
        info.clipSeconds[state] = clips.value(GetClipName(state), DefaultClipSeconds[state]);
    return info;
}

ModelInfos ReadModels()
{
    ModelInfos infos;
    const std::string text = ReadFile(Paths::Get().assets / "models" / "sizes.json").value_or("");
    const nlohmann::json models = nlohmann::json::parse(text, nullptr, false);
    if (!models.is_object()) {
        LogUtil::Log("models/sizes.json can't be read: all models have the size of a default hero.");
        return infos;
    }
    for (const auto& [name, sizes] : models.items())
        infos.emplace(name, ReadModel(sizes));
    return infos;
}
} // namespace

std::string_view GetClipName(AnimState state, int variant)
{
    constexpr std::string_view hits[] = {"Damage", "Damage01", "Damage02", "Damage03", "Damage04", "Damage05"};
    if (state == AnimState::DAMAGE)
        return hits[variant];
    return ClipNames[state];
}

const ModelInfo& GetModelInfo(std::string_view model)
{
    static const ModelInfos infos = ReadModels();
    static const ModelInfo hero = ReadModel(nlohmann::json::object());
    const auto info = infos.find(model);
    return info != infos.end() ? info->second : hero;
}

} // namespace lantern
