// Plays the animations of a hero, monster or pet, in the 3D scene or in a screen. Code that has its own time for a
// clip, such as a battle, calls SampleClip instead of Play.
#pragma once

#include "engine/motion/SkeletalModel.h"
#include "engine/motion/SpringBones.h"
#include "engine/scene3d/Drawable3D.h"

#include <string>
#include <string_view>
#include <vector>

namespace lantern {

class AnimatedModel : public Drawable3D
{
public:
    void SetModel(const SkeletalModel* model);
    const SkeletalModel* GetModel() const { return m_model; }

    // --- animation clips ---
    void Play(std::string_view clip, bool loops, float speed = 1);
    void Queue(std::string_view clip, bool loops);         // plays it after the current one and a short pause
    void SampleClip(std::string_view clip, float seconds); // shows the clip at this time

    const std::string& GetClip() const { return m_clipName; }
    double GetTime() const { return m_time; }
    void SetTime(double seconds) { m_time = seconds; }
    float GetLength() const { return m_clip ? m_clip->seconds : 0; }
    float GetProgress() const; // 0 to 1; stays 1 at the end of a clip that doesn't loop

    // --- appearance ---
    const Colour& GetColour() const { return m_colour; }
    void SetColour(const Colour& colour) { m_colour = colour; }
    void SetShadow(bool hasShadow) { m_hasShadow = hasShadow; }
    void SetAuraStrength(float strength) { m_auraStrength = strength; }

    void OnUpdate() override;
    unsigned GetLayers() const override;
    void DrawLayer(Painter& painter, Layer3D layer, const CameraView* view) override;
    bool FadesOccluders() const override { return true; }

private:
    void SetClip(std::string_view name, float seconds);
    bool IsNextFrame(float seconds) const;
    void UpdatePose();
    void DrawBodyShadow(Painter& painter) const;

    const SkeletalModel* m_model = nullptr;
    const AnimationClip* m_clip = nullptr;
    std::string m_clipName;
    double m_time = 0; // a loop may last for days
    float m_speed = 1;
    bool m_loops = true;
    bool m_isSampled = false; // by SampleClip; Play has its own time
    std::string m_nextClip;
    bool m_nextLoops = false;

    // Cross-fade from the last clip.
    float m_blendSeconds = 0; // left
    std::vector<BonePose> m_blendFrom;

    std::vector<BonePose> m_poses;       // of the clip
    std::vector<BonePose> m_springPoses; // with secondary motion
    SpringBones m_springs;
    std::vector<Transform2D> m_boneTransforms;
    Colour m_colour;
    float m_auraStrength = 1;
    bool m_hasShadow = true;
};

} // namespace lantern
