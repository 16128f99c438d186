// Draws the running battle: ground, fighters, effects, texts and sounds. Unit states are read in each frame and
// interpolated between the last two simulation steps; single events arrive through BattleObserver. It never changes the
// battle.
#pragma once

#include "battle/BattleObserver.h"
#include "engine/scene/MonoSingleton.h"
#include "engine/world/BattleMap.h"
#include "engine/world/Camera.h"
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
    // Also gets the events that concern the battle as a whole: bosses, rewards, results.
    void SetNextObserver(BattleObserver* listener) { m_listener = listener; }

    BattleCamera& GetCamera() const { return *m_camera; }
    Vec2 FindPlace(const BattleUnit& unit, float height) const; // on the canvas, above its feet as it is drawn
    std::vector<Box> FindFaces() const;                         // of the heroes there: texts must not cover them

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

    void OnBattleChanged(BattleType type) override;
    void OnPartyChanged() override;
    void OnStageBossAppeared() override;
    void OnStageBossEnded(bool bClear) override;
    void OnReward(GoodsType goods, double amount) override;
    void OnBattleEnded(const BattleResult& result) override;

private:
    // What is seen of a fighter: the figure in the world, the bar on the screen.
    struct Fighter
    {
        UnitDisplay* figure;
        UIHpBar* hpBar;
        WeakRef<TextDamage> text = {}; // the last one
    };
    Fighter& FindFighter(const BattleUnit& unit);
    Vec3 FindSeenPlace(const BattleUnit& unit) const;
    void ShowTeam(BattleTeam& team);
    Vec2 FindHpBarPlace(const BattleUnit& unit) const;
    void ShowBar(const BattleUnit& unit, UIHpBar& bar, std::vector<const SkillRow*>& told);
    bool IsFought(const BattleUnit& unit) const;
    bool WasReadWithin(double seconds, int textId) const;
    void LoadBattleMap(bool bSoftly);
    template <class T>
    static T* AddFloatingText(std::string_view layer, size_t most);

    BattleObserver* m_listener = nullptr;
    BattleCamera* m_camera = nullptr;
    BattleEffects* m_effects = nullptr;
    std::map<const BattleUnit*, Fighter> m_fighters; // units stay where they are for the whole run
    std::map<const BattleTeam*, UnitDisplay*> m_pets;
    std::map<int, double> m_readTimes; // of words and names of skills, by their text
    FighterSpacing m_spacing;
    BattleSounds m_sounds;
    WeakRef<SceneObject> m_map;
    int m_mapNumber = 0;
    BattleMapVariant m_mapVariant;
    bool m_bJump = true; // the camera goes to the party at once
};

} // namespace lantern
