// A battle with units and skills of the test, so that all numbers are known.
#pragma once

#include "battle/BattleModeManager.h"
#include "battle/BattleObserver.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

namespace lantern {

class TestHost : public BattleHost
{
public:
    std::vector<PartyMember> GetParty(TeamSide side, BattleType, int round) override
    {
        lastRound = round;
        return side == TeamSide::PLAYER ? party : enemies;
    }
    int GetMainChar(BattleType, int) override { return party.empty() ? 0 : party.front().charId; }
    StatBlock CalcStats(int) override { return party.front().stats; }
    BattleStage GetStage(BattleType) override { return stage; }
    bool AreEnemiesDisabled() override { return bEnemiesDisabled; }
    bool IsAutoBoss() override { return bAutoBoss; }
    void StopAutoBoss() override { bAutoBoss = false; }
    void EndStageBoss(bool bClear, BattleObserver&) override { bossEnds += bClear ? 'w' : 'l'; }
    void AdvanceGuildBoss() override
    {
        ++stage.index;
        stage.level *= 10;
    }

    std::vector<PartyMember> party;
    std::vector<PartyMember> enemies;
    BattleStage stage;
    int lastRound = 0;            // for which a party was requested
    bool bEnemiesDisabled = true; // except for those of the test
    bool bAutoBoss = false;
    std::string bossEnds; // w: won, l: lost
};

class BattleTest : public testing::Test, protected BattleObserver
{
protected:
    static constexpr int Hero = 1;
    static constexpr int Monster = 2;
    // Always hits, is always hit, and never lands a critical hit.
    static constexpr StatBlock Plain{{100, 0, 1000, 0, 0, 0, 1e12, 0, 0, 0, 0, 0, 0, 0}};

    BattleTest() { SetSkill({}); }

    // A table row of a skill effect. By default, it always affects the target and is no buff.
    static nlohmann::json Row(SkillEffectType type, double value, nlohmann::json changes = nlohmann::json::object());
    // Sets the second skill of heroes and monsters, and restarts with one hero in the lobby.
    void SetSkill(std::vector<nlohmann::json> rows);
    BattleUnit& AddEnemy(const StatBlock& stats = Plain, UnitKind kind = UnitKind::CHAR, int charId = Monster);

    BattleUnit& GetHero() { return battle.GetTeam(TeamSide::PLAYER).GetUnit(0); }
    BattleUnit& GetEnemy(int index) { return battle.GetTeam(TeamSide::ENEMY).GetUnit(index); }
    // One hit of the second skill, with the nearest enemy as its target.
    void HitWithSkill(BattleUnit& caster, int hit = 2);
    void Steps(int count);
    void Seconds(double seconds) { Steps(static_cast<int>(std::lround(seconds * 60))); }

    void OnDamageText(const DamageText& text) override { texts.push_back(text.textId); }
    void OnBattleEnded(const BattleResult& ended) override { result = ended; }

    TestHost host;
    BattleModeManager battle{1};
    std::vector<int> texts;
    std::optional<BattleResult> result;
};

} // namespace lantern
