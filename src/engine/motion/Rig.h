// The skeleton that all animated models share, and its animation clips. Lengths are in units of the drawings, y
// upwards; rotations are in degrees.
#pragma once

#include "engine/scene/Geometry.h"

#include <map>
#include <nlohmann/json_fwd.hpp>
#include <span>
#include <string>
#include <vector>

namespace lantern {

struct Bone
{
    std::string name;
    int parent = -1; // index, lower than its own
    Vec2 pivot;
    bool keepsRotation = false; // isn't rotated with its parent, such as a lantern in a hand

    struct BoneSpring
    {
        float lag = 0;           // share of the bone's rotation that the spring has to catch up, 0 to 1
        float maxDeflection = 0; // in degrees; 0: rigid
        Vec2 wind;               // deflection caused by the pivot's speed along x and y
    } spring;
};

// Offset of a bone from its rest pose.
struct BonePose
{
    float rotation = 0;
    Vec2 translation;
    Vec2 scale{1, 1};
};

struct AnimationClip
{
    enum class Channel
    {
        Rotation,
        X,
        Y,
        Width,
        Height
    };
    // Evenly spaced keys, interpolated by cubic Hermite splines.
    struct Track
    {
        size_t bone;
        Channel channel;
        std::vector<float> keys;
        std::vector<float> tangents; // at each key, per interval

        void ComputeTangents(bool loops);
        float Sample(float progress) const;
    };

    std::string name;
    float seconds = 0;
    bool loops = false;
    std::vector<Track> tracks;
    std::vector<std::string> faces; // evenly spaced; empty: the default face

    // `progress`: 0 to 1.
    const std::string& GetFace(float progress) const;
    void Sample(float progress, std::span<BonePose> bones) const;
};

class Rig
{
public:
    explicit Rig(const nlohmann::json& description);

    float GetUnit() const { return m_unit; }          // world units per unit of the drawings
    const Box& GetCanvas() const { return m_canvas; } // of each drawing; the origin is between the feet
    std::span<const Bone> GetBones() const { return m_bones; }
    int FindBone(std::string_view name) const; // -1 if there is none
    const AnimationClip* FindClip(std::string_view name) const;

    // Forward kinematics: computes the transform of each bone.
    void ComputeTransforms(std::span<const BonePose> poses, std::span<Transform2D> transforms) const;

private:
    float m_unit = 1;
    Box m_canvas;
    std::vector<Bone> m_bones;
    std::map<std::string, AnimationClip, std::less<>> m_clips;
};

} // namespace lantern
