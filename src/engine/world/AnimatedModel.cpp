#include "engine/world/AnimatedModel.h"

#include "engine/device/Clock.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

constexpr float ChangeSeconds = 0.1f;
constexpr float QueueDelay = 0.1f;
constexpr float LanternStrength = 0.5f;

// Canvas units for one of the drawings. Beyond, a figure takes its sharper pictures.
constexpr float CloseFrom = 0.7f;

BonePose Between(const BonePose& from, const BonePose& to, float share)
{
    const float turn = std::remainder(to.rotation - from.rotation, 360.0f); // the short way round
    return {to.rotation - turn * (1 - share), from.translation + (to.translation - from.translation) * share,
            from.scale + (to.scale - from.scale) * share};
}

} // namespace

void AnimatedModel::SetModel(const SkeletalModel* model)
{
    m_model = model;
    m_clip = nullptr;
    m_change = 0;
    if (!model)
        return;
    m_poses.assign(model->GetRig().GetBones().size(), {});
    m_bones.assign(m_poses.size(), {});
    m_springs = {};
    Play("Idle", true);
}

// --- the clip ---

// Whether that is the next moment of the clip, and not a new beginning: one blow may follow another.
bool AnimatedModel::GoesOnAt(float seconds) const
{
    constexpr float longestFrame = 0.25f;
    const double ahead = m_loops ? std::remainder(seconds - m_time, m_clip->seconds) : seconds - m_time;
    return ahead >= -0.001f && ahead < longestFrame;
}

void AnimatedModel::SetClip(std::string_view name, float seconds)
{
    const bool isSame = m_clip && m_clipName == name;
    if (m_clip && !(isSame && GoesOnAt(seconds))) {
        m_before = m_poses;
        m_change = ChangeSeconds;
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
    m_isShown = false;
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
    m_isShown = true;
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
    m_change = std::max(0.0f, m_change - seconds);
    if (m_isShown)
        return;
    m_time += seconds * m_speed;
    if (!m_nextClip.empty() && m_time >= GetLength() + QueueDelay)
        Play(std::string(m_nextClip), m_nextLoops);
}

// --- looks ---

unsigned AnimatedModel::GetLayers() const
{
    if (!m_model)
        return 0;
    return Bit(WorldLayer::Aura) | Bit(WorldLayer::Body) | (m_hasShadow ? Bit(WorldLayer::Shadow) : 0) |
           (m_lantern != LanternLight::None ? Bit(WorldLayer::Light) : 0);
}

void AnimatedModel::Pose()
{
    std::ranges::fill(m_poses, BonePose());
    if (m_clip)
        m_clip->Sample(GetProgress(), m_poses);
    if (m_change > 0 && m_before.size() == m_poses.size()) {
        const float part = 1 - m_change / ChangeSeconds;
        for (size_t i = 0; i < m_poses.size(); ++i)
            m_poses[i] = Between(m_before[i], m_poses[i], part * part * (3 - 2 * part));
    }
    const Rig& rig = m_model->GetRig();
    m_swayed = m_poses;
    m_springs.Apply(rig.GetBones(), m_swayed, m_bones, static_cast<float>(Clock::Get().GetDelta()));
    rig.Pose(m_swayed, m_bones);
}

// The shadow stays on the ground: small below a jumping figure, long below a lying one.
void AnimatedModel::DrawOwnShadow(Painter& painter) const
{
    constexpr float middle = 130;   // of a body, above the feet
    constexpr float thickness = 80; // of a lying body
    constexpr float farAbove = 400; // half of the shadow is left
    const BonePose& root = m_poses.front();
    const float lying = std::abs(std::sin(root.rotation * RadiansPerDegree));
    const float height = std::max(0.0f, root.translation.y - lying * thickness);
    const float size = farAbove / (farAbove + height);
    const float unit = m_model->GetUnit();
    painter.SetTransform(painter.GetTransform() *
                         Transform2D::Translate({m_bones.front().Apply({0, middle}).x * unit, 0}) *
                         Transform2D::Scale({m_model->GetShadow() * (1 + lying * 0.7f), 1}));
    DrawShadow(painter, unit * size, m_colour.a * size);
}

void AnimatedModel::DrawLayer(Painter& painter, WorldLayer layer, const CameraView*)
{
    const float unit = m_model->GetUnit();
    if (layer == (m_hasShadow ? WorldLayer::Shadow : WorldLayer::Aura)) // the first that shows how it stands
        Pose();
    if (layer == WorldLayer::Light)
        return DrawLanternLight(painter, m_lantern, unit, LanternStrength * m_colour.a);
    if (layer == WorldLayer::Shadow)
        return DrawOwnShadow(painter);
    const Transform2D body = painter.GetTransform() * Transform2D::Scale({unit, unit});
    const bool close = Vec2{body.a, body.b}.Length() > CloseFrom;
    const bool isAura = layer == WorldLayer::Aura;
    const Colour colour = isAura ? m_colour.WithAlpha(m_colour.a * m_auraStrength) : m_colour;
    const std::string& face = m_clip ? m_clip->GetFace(GetProgress()) : m_clipName;
    for (const SkeletalModel::Part& part : m_model->GetParts(close)) {
        if (part.isAura != isAura)
            continue;
        if (const Sprite* picture = part.Find(face)) {
            painter.SetTransform(body * m_bones[part.bone]);
            painter.DrawSprite(*picture, m_model->GetRig().GetCanvas(), colour);
        }
    }
}

} // namespace lantern
