// One fighter as it is seen: its figure, what acts on it, and the places on the ground that its skill aims at.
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
struct UnitClip;

class UnitDisplay : public Component
{
public:
    // It fades in, or falls from the sky.
    void Appear(bool bFalls)
    {
        m_appearTime = 0;
        m_bFalls = bFalls;
    }

    // Each frame, before Show. `bCrowded`: auras and buff effects are dimmed. `bHidesBoss`: the figure is translucent.
    void SetDimming(bool bCrowded, bool bHidesBoss);
    // Each frame, with the place where it is seen.
    void Show(const BattleUnit& unit, const Vec3& place, float size);
    void Show(const BattlePet& pet, const Vec3& place, float size);
    void ShowMarkers(const BattleUnit& unit, const FighterSpacing& spacing); // of the areas that its skill strikes

    void OnCreate() override;

private:
    struct LastingEffect
    {
        std::string_view name;
        Effect* effect;
        bool bWanted;
    };

    void SetModel(std::string_view name);
    void ShowClip(const UnitClip& clip, bool bFacesRight);
    float FindFall();
    void ShowBuffs(const BattleUnit& unit);

    AnimatedModel* m_figure = nullptr;
    float m_appearTime = 0;
    bool m_bFalls = false;
    float m_turnTime = 1; // since it turned round
    float m_lasts = 1;    // how strongly what lasts is seen
    float m_solid = 1;
    float m_wantedSolid = 1;
    bool m_bFacesRight = true;
    float m_rhythm = 0; // phase offset in looping clips, from 0 to 1
    std::vector<LastingEffect> m_lasting;
    std::vector<GroundDecal*> m_decals;
};

} // namespace lantern
