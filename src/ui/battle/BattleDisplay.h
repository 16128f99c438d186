// Shows the running battle: map, fighters, effects, texts and sounds. In each frame it reads the state of all units,
// interpolated between the last two simulation steps; BattleObserver reports events. It never changes the battle.
#pragma once

#include "battle/BattleObserver.h"
#include "engine/scene/MonoSingleton.h"
#include "engine/scene3d/Camera.h"
#include "ui/battle/BattleMap.h"
#include "ui/battle/BattleSounds.h"
#include "ui/battle/FighterSpacing.h"

#include <map>
#include <vector>

namespace lantern {

class BattleCamera;
class BattleEffects;
class BattleTeam;
class SkillRow;
class TextDamage;
class UIHpBar;
class UnitDisplay;

class BattleDisplay : public MonoSingletonT<BattleDisplay>, public BattleObserver
{
public:
    // Also receives events that concern the whole battle: bosses, rewards, results.
    void SetNextObserver(BattleObserver* observer) { m_nextObserver = observer; }

    BattleCamera& GetCamera() const { return *m_camera; }
    // On the canvas: a point above the unit's feet, and the faces of all heroes, which texts must not cover.
    Vec2 GetCanvasPosition(const BattleUnit& unit, float height) const;
    std::vector<Box> GetFaces() const;

    void OnCreate() override;
    void OnDestroy() override;
    void OnLateUpdate() override;

    void OnUnitAppeared(const BattleUnit& unit) override;
    void OnDamageText(const DamageText& text) override;
    void OnSkill(const BattleUnit& unit, int skillId) override;
    void OnCameraShake(float weight) override;
    void OnEffect(const BattleUnit& unit, std::string_view name, const BattleUnit* actor) override;
    void OnAreaEffect(const SkillMarker& area, std::string_view name) override;
    void OnProjectile(const BattleUnit& unit, const BattleUnit& target, std::string_view name) override;
    void OnSound(std::string_view name) override;
    void OnTapSound(std::string_view name) override;

    void OnBattleChanged(BattleType type) override;
    void OnPartyChanged() override;
    void OnStageBossAppeared() override;
    void OnStageBossEnded(bool bClear) override;
    void OnReward(GoodsType goods, double amount) override;
    void OnBattleEnded(const BattleResult& result) override;

private:
    struct Fighter
    {
        UnitDisplay* display;
        UIHpBar* hpBar;
        WeakRef<TextDamage> lastText = {};
    };
    Fighter& FindFighter(const BattleUnit& unit);
    Vec3 GetDisplayPosition(const BattleUnit& unit) const;
    void ShowTeam(BattleTeam& team);
    Vec2 GetHpBarPosition(const BattleUnit& unit) const;
    void ShowHpBar(const BattleUnit& unit, UIHpBar& bar, std::vector<const SkillRow*>& shownBuffs);
    bool IsTargeted(const BattleUnit& unit) const;
    bool WasTextShown(int textId, double seconds) const; // within this time
    void LoadBattleMap(bool bCrossFade);
    template <class T>
    static T* AddFloatingText(std::string_view layer, size_t limit);

    BattleObserver* m_nextObserver = nullptr;
    BattleCamera* m_camera = nullptr;
    BattleEffects* m_effects = nullptr;
    std::map<const BattleUnit*, Fighter> m_fighters; // units keep their address for the whole run
    std::map<const BattleTeam*, UnitDisplay*> m_pets;
    std::map<int, double> m_textTimes; // when words and names of skills were last shown
    FighterSpacing m_spacing;
    BattleSounds m_sounds;
    WeakRef<SceneObject> m_map;
    int m_mapNumber = 0;
    BattleMapVariant m_mapVariant;
    bool m_bJump = true; // in the next frame, fighters and camera move without easing
};

} // namespace lantern
