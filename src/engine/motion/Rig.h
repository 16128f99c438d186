// The bones that all figures share, and the clips that move them. Lengths are those of the drawings, y upwards; turns
// are in degrees.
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
    int parent = -1; // stands before it in the list
    Vec2 pivot;
    bool keepsRotation = false; // keeps its angle while its parent turns, as a lantern does in a hand

    struct BoneSpring
    {
        float lag = 0;  // part of the bone's rotation that the spring has to catch up, 0 to 1
        float most = 0; // largest deflection in degrees; 0: rigid
        Vec2 wind;      // deflection caused by the pivot's speed along x and y
    } spring;
};

// How far a bone is from its rest.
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
        Turn,
        X,
        Y,
        Width,
        Height
    };
    // Keys are spread evenly over the time. The movement flows through them, and eases where it turns round.
    struct Track
    {
        size_t bone;
        Channel channel;
        std::vector<float> keys;
        std::vector<float> slopes; // at each key, for the time from one to the next

        void ComputeTangents(bool loops);
        float Get(float part) const;
    };

    std::string name;
    float seconds = 0;
    bool loops = false;
    std::vector<Track> tracks;
    std::vector<std::string> faces; // the face changes with the clip; none: the usual one all the time

    // `part` of the clip from 0 to 1.
    const std::string& GetFace(float part) const;
    void Sample(float part, std::span<BonePose> bones) const;
};

class Rig
{
public:
    explicit Rig(const nlohmann::json& description);

    float GetUnit() const { return m_unit; }          // of the world, for one of the drawings
    const Box& GetCanvas() const { return m_canvas; } // of every picture, around the feet
    std::span<const Bone> GetBones() const { return m_bones; }
    int FindBone(std::string_view name) const; // -1: there is none
    const AnimationClip* FindClip(std::string_view name) const;

    // Where each bone takes what hangs on it.
    void Pose(std::span<const BonePose> poses, std::span<Transform2D> places) const;

private:
    float m_unit = 1;
    Box m_canvas;
    std::vector<Bone> m_bones;
    std::map<std::string, AnimationClip, std::less<>> m_clips;
};

} // namespace lantern
