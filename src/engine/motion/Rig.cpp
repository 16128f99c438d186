#include "engine/motion/Rig.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace lantern {

// --- clips ---

const std::string& AnimationClip::GetFace(float progress) const
{
    static const std::string defaultFace;
    if (faces.empty())
        return defaultFace;
    return faces[static_cast<size_t>(std::lround(progress * static_cast<float>(faces.size() - 1)))];
}

// Harmonic mean of the slopes before and after each key, and 0 where the direction changes, so that nothing overshoots.
void AnimationClip::Track::ComputeTangents(bool loops)
{
    const size_t last = keys.size() - 1;
    tangents.assign(keys.size(), 0);
    for (size_t i = 0; i <= last && last > 0; ++i) {
        if (!loops && (i == 0 || i == last))
            continue;
        const float before = i > 0 ? keys[i] - keys[i - 1] : keys[last] - keys[last - 1];
        const float after = i < last ? keys[i + 1] - keys[i] : keys[1] - keys[0];
        if (before * after > 0)
            tangents[i] = 2 * before * after / (before + after);
    }
}

float AnimationClip::Track::Sample(float progress) const
{
    const size_t last = keys.size() - 1;
    const float position = progress * static_cast<float>(last);
    const size_t key = static_cast<size_t>(position);
    if (key >= last)
        return keys[last];
    const float t = position - static_cast<float>(key);
    const float delta = keys[key + 1] - keys[key];
    const float start = tangents[key];
    const float bend = 3 * delta - 2 * start - tangents[key + 1];
    return keys[key] + t * (start + t * (bend + t * (delta - start - bend)));
}

void AnimationClip::Sample(float progress, std::span<BonePose> bones) const
{
    for (const Track& track : tracks) {
        const float value = track.Sample(progress);
        BonePose& bone = bones[track.bone];
        switch (track.channel) {
        case Channel::Rotation:
            bone.rotation = value;
            break;
        case Channel::X:
            bone.translation.x = value;
            break;
        case Channel::Y:
            bone.translation.y = value;
            break;
        case Channel::Width:
            bone.scale.x = value;
            break;
        case Channel::Height:
            bone.scale.y = value;
            break;
        }
    }
}

// --- reading rig.json ---

namespace {

struct ChannelName
{
    std::string_view name;
    AnimationClip::Channel channel;
    float sign; // in the file, y grows downwards and rotations are clockwise
};

constexpr std::array ChannelNames{
    ChannelName{"r", AnimationClip::Channel::Rotation, -1}, ChannelName{"x", AnimationClip::Channel::X, 1},
    ChannelName{"y", AnimationClip::Channel::Y, -1}, ChannelName{"sx", AnimationClip::Channel::Width, 1},
    ChannelName{"sy", AnimationClip::Channel::Height, 1}};

AnimationClip::Track ReadTrack(const Rig& rig, std::string_view name, const nlohmann::json& keys, bool loops)
{
    const size_t dot = name.find('.');
    const int bone = rig.FindBone(name.substr(0, dot));
    const auto channel = std::ranges::find(ChannelNames, name.substr(dot + 1), &ChannelName::name);
    if (dot == std::string_view::npos || bone < 0 || channel == ChannelNames.end() || keys.empty())
        throw std::runtime_error(fmt::format("unknown channel {}", name));
    AnimationClip::Track track{static_cast<size_t>(bone), channel->channel, keys.get<std::vector<float>>(), {}};
    for (float& key : track.keys)
        key *= channel->sign;
    track.ComputeTangents(loops);
    return track;
}

Bone::BoneSpring ReadSpring(const nlohmann::json& bone)
{
    const auto sway = bone.find("sways");
    if (sway == bone.end())
        return {};
    const auto& wind = sway->at("wind"); // clockwise, when it moves forwards and when it moves down
    return {sway->at("lag"), sway->at("most"), {-wind.at(0).get<float>(), wind.at(1).get<float>()}};
}

} // namespace

Rig::Rig(const nlohmann::json& description) : m_unit(description.at("unit"))
{
    const auto canvas = description.at("canvas").get<std::array<float, 4>>();
    m_canvas = {{canvas[0], -canvas[1] - canvas[3]}, {canvas[2], canvas[3]}};

    // Parents first, whatever their order in the file.
    const auto& bones = description.at("bones");
    for (size_t before = m_bones.size() + 1; m_bones.size() < bones.size() && before != m_bones.size();) {
        before = m_bones.size();
        for (const auto& [name, bone] : bones.items()) {
            const auto& parent = bone.at("parent");
            const int parentIndex = parent.is_null() ? -1 : FindBone(parent.get<std::string>());
            if (FindBone(name) >= 0 || (parentIndex < 0 && !parent.is_null()))
                continue;
            const auto& pivot = bone.at("pivot");
            m_bones.push_back({name,
                               parentIndex,
                               {pivot.at(0), -pivot.at(1).get<float>()},
                               bone.value("hangs", false),
                               ReadSpring(bone)});
        }
    }
    for (const auto& [name, clip] : description.at("clips").items()) {
        AnimationClip& added = m_clips[name];
        added.name = name;
        added.seconds = clip.at("seconds");
        added.loops = clip.value("loop", false);
        added.faces = clip.value("faces", std::vector<std::string>());
        for (const auto& [channel, keys] : clip.at("channels").items())
            added.tracks.push_back(ReadTrack(*this, channel, keys, added.loops));
    }
}

int Rig::FindBone(std::string_view name) const
{
    const auto found = std::ranges::find(m_bones, name, &Bone::name);
    return found == m_bones.end() ? -1 : static_cast<int>(found - m_bones.begin());
}

const AnimationClip* Rig::FindClip(std::string_view name) const
{
    const auto found = m_clips.find(name);
    return found == m_clips.end() ? nullptr : &found->second;
}

void Rig::ComputeTransforms(std::span<const BonePose> poses, std::span<Transform2D> transforms) const
{
    for (size_t i = 0; i < m_bones.size(); ++i) {
        const Bone& bone = m_bones[i];
        const BonePose& pose = poses[i];
        const float rotation =
            bone.keepsRotation && bone.parent >= 0 ? pose.rotation - poses[bone.parent].rotation : pose.rotation;
        Transform2D local = Transform2D::Translate(bone.pivot + pose.translation);
        if (rotation != 0)
            local = local * Transform2D::Rotate(rotation);
        local = local * Transform2D::Scale(pose.scale) * Transform2D::Translate(bone.pivot * -1);
        transforms[i] = bone.parent >= 0 ? transforms[bone.parent] * local : local;
    }
}

} // namespace lantern
