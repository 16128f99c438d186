// Shows one fighter: its model, the effects of its buffs, and the areas on the ground that its skill will hit.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

#include <string_view>
#include <vector>

namespace lantern {

class BattlePet;
class BattleUnit;
class FighterSpacing;
class Effect;
class AnimatedModel;
class GroundDecal;
class LanternLight;
struct UnitClip;

class UnitDisplay : public Component
{
public:
    // Fades it in, or lets it fall from the sky.
    void Appear(bool bFalls)
    {
        m_appearTime = 0;
        m_bFalls = bFalls;
    }

    // Each frame, before Show. `bCrowded`: auras and buff effects are dimmed. `bHidesBoss`: it stands in front of
    // a boss, so its model is translucent.
    void SetDimming(bool bCrowded, bool bHidesBoss);
    // Each frame. `position`: where it is drawn.
    void Show(const BattleUnit& unit, const Vec3& position, float size);
    void Show(const BattlePet& pet, const Vec3& position, float size);
    void ShowMarkers(const BattleUnit& unit, const FighterSpacing& spacing);

    void OnCreate() override;

private:
    struct BuffEffect
    {
        std::string_view name;
        Effect* effect;
        bool bActive;
    };

    void SetModel(std::string_view name);
    void ShowClip(const UnitClip& clip, bool bFacesRight);
    float UpdateFallHeight();
    void ShowBuffs(const BattleUnit& unit);

    AnimatedModel* m_model = nullptr;
    LanternLight* m_lantern = nullptr;
    float m_appearTime = 0; // since it appeared
    bool m_bFalls = false;
    float m_turnTime = 1; // since it turned round
    bool m_bFacesRight = true;
    float m_opacity = 1;
    float m_targetOpacity = 1;
    float m_buffOpacity = 1;
    float m_phase = 0; // offset in looping clips, from 0 to 1
    std::vector<BuffEffect> m_buffEffects;
    std::vector<GroundDecal*> m_decals;
};

} // namespace lantern
