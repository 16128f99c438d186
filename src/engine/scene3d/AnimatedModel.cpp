#include "engine/scene3d/AnimatedModel.h"

#include "engine/device/Clock.h"
#include "engine/scene3d/Ground.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

constexpr float BlendSeconds = 0.1f;
constexpr float QueueDelay = 0.1f;

// Canvas units per unit of the drawings, above which the sharper sprites are used.
constexpr float MinCloseScale = 0.7f;

BonePose Interpolate(const BonePose& from, const BonePose& to, float share)
{
    const float delta = std::remainder(to.rotation - from.rotation, 360.0f); // in the shorter direction
    return {to.rotation - delta * (1 - share), from.translation + (to.translation - from.translation) * share,
            from.scale + (to.scale - from.scale) * share};
}

} // namespace

void AnimatedModel::SetModel(const SkeletalModel* model)
{
    m_model = model;
    m_clip = nullptr;
    m_blendSeconds = 0;
    if (!model)
        return;
    m_poses.assign(model->GetRig().GetBones().size(), {});
    m_boneTransforms.assign(m_poses.size(), {});
    m_springs = {};
    Play("Idle", true);
}

// --- animation clips ---

// False if the clip begins again, such as when one blow follows another.
bool AnimatedModel::IsNextFrame(float seconds) const
{
    constexpr float maxFrameSeconds = 0.25f;
    const double ahead = m_loops ? std::remainder(seconds - m_time, m_clip->seconds) : seconds - m_time;
    return ahead >= -0.001f && ahead < maxFrameSeconds;
}

void AnimatedModel::SetClip(std::string_view name, float seconds)
{
    const bool isSame = m_clip && m_clipName == name;
    if (m_clip && !(isSame && IsNextFrame(seconds))) {
        m_blendFrom = m_poses;
        m_blendSeconds = BlendSeconds;
    }
    m_time = seconds;
    if (isSame)
        return;
    m_clipName = name;
    m_clip = m_model ? m_model->FindClip(name) : nullptr;
}

void AnimatedModel::Play(std::string_view clip, bool loops, float speed)
{
    SetClip(clip, 0);
    m_speed = speed;
    m_loops = loops;
    m_isSampled = false;
    m_nextClip.clear();
}

void AnimatedModel::Queue(std::string_view clip, bool loops)
{
    m_nextClip = clip;
    m_nextLoops = loops;
}

void AnimatedModel::SampleClip(std::string_view clip, float seconds)
{
    SetClip(clip, seconds);
    m_loops = m_clip && m_clip->loops;
    m_isSampled = true;
    m_nextClip.clear();
}

float AnimatedModel::GetProgress() const
{
    const float length = GetLength();
    if (length <= 0)
        return 1;
    return static_cast<float>(m_loops ? std::fmod(m_time, length) / length : std::clamp(m_time / length, 0.0, 1.0));
}

void AnimatedModel::OnUpdate()
{
    const auto seconds = static_cast<float>(Clock::Get().GetDelta());
    m_blendSeconds = std::max(0.0f, m_blendSeconds - seconds);
    if (m_isSampled)
        return;
    m_time += seconds * m_speed;
    if (!m_nextClip.empty() && m_time >= GetLength() + QueueDelay)
        Play(std::string(m_nextClip), m_nextLoops);
}

// --- appearance ---

unsigned AnimatedModel::GetLayers() const
{
    if (!m_model)
        return 0;
    return Bit(Layer3D::Aura) | Bit(Layer3D::Body) | (m_hasShadow ? Bit(Layer3D::Shadow) : 0);
}

void AnimatedModel::UpdatePose()
{
    std::ranges::fill(m_poses, BonePose());
    if (m_clip)
        m_clip->Sample(GetProgress(), m_poses);
    if (m_blendSeconds > 0 && m_blendFrom.size() == m_poses.size()) {
        const float progress = 1 - m_blendSeconds / BlendSeconds;
        for (size_t i = 0; i < m_poses.size(); ++i)
            m_poses[i] = Interpolate(m_blendFrom[i], m_poses[i], progress * progress * (3 - 2 * progress));
    }
    const Rig& rig = m_model->GetRig();
    m_springPoses = m_poses;
    m_springs.Apply(rig.GetBones(), m_springPoses, m_boneTransforms, static_cast<float>(Clock::Get().GetDelta()));
    rig.ComputeTransforms(m_springPoses, m_boneTransforms);
}

// The shadow is smaller below a jumping model, and longer below a lying one.
void AnimatedModel::DrawBodyShadow(Painter& painter) const
{
    constexpr float middle = 130;         // of a body, above the feet
    constexpr float thickness = 80;       // of a lying body
    constexpr float halfSizeHeight = 400; // at which the shadow has half its size
    const BonePose& root = m_poses.front();
    const float lying = std::abs(std::sin(root.rotation * RadiansPerDegree));
    const float height = std::max(0.0f, root.translation.y - lying * thickness);
    const float size = halfSizeHeight / (halfSizeHeight + height);
    const float unit = m_model->GetUnit();
    painter.SetTransform(painter.GetTransform() *
                         Transform2D::Translate({m_boneTransforms.front().Apply({0, middle}).x * unit, 0}) *
                         Transform2D::Scale({m_model->GetShadowWidth() * (1 + lying * 0.7f), 1}));
    DrawShadow(painter, unit * size, m_colour.a * size);
}

void AnimatedModel::DrawLayer(Painter& painter, Layer3D layer, const CameraView*)
{
    const float unit = m_model->GetUnit();
    if (layer == (m_hasShadow ? Layer3D::Shadow : Layer3D::Aura)) // the first layer that needs it
        UpdatePose();
    if (layer == Layer3D::Shadow)
        return DrawBodyShadow(painter);
    const Transform2D body = painter.GetTransform() * Transform2D::Scale({unit, unit});
    const bool close = Vec2{body.a, body.b}.Length() > MinCloseScale;
    const bool isAura = layer == Layer3D::Aura;
    const Colour colour = isAura ? m_colour.WithAlpha(m_colour.a * m_auraStrength) : m_colour;
    const std::string& face = m_clip ? m_clip->GetFace(GetProgress()) : m_clipName;
    for (const SkeletalModel::Part& part : m_model->GetParts(close)) {
        if (part.isAura != isAura)
            continue;
        if (const Sprite* sprite = part.GetSprite(face)) {
            painter.SetTransform(body * m_boneTransforms[part.bone]);
            painter.DrawSprite(*sprite, m_model->GetRig().GetCanvas(), colour);
        }
    }
}

} // namespace lantern
