// A battle with fighters and skills of its own, in which every number is known.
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
        return side == TeamSide::PLAYER ? party : foes;
    }
    int GetMainChar(BattleType, int) override { return party.empty() ? 0 : party.front().charId; }
    StatBlock CalcStats(int) override { return party.front().stats; }
    BattleStage GetStage(BattleType) override { return stage; }
    bool AreEnemiesDisabled() override { return bPeaceful; }
    bool IsAutoBoss() override { return bAutoBoss; }
    void StopAutoBoss() override { bAutoBoss = false; }
    void EndStageBoss(bool bClear, BattleObserver&) override { bossEnds += bClear ? 'w' : 'l'; }
    void AdvanceGuildBoss() override
    {
        ++stage.index;
        stage.level *= 10;
    }

    std::vector<PartyMember> party;
    std::vector<PartyMember> foes;
    BattleStage stage;
    int lastRound = 0;     // for which a party was requested
    bool bPeaceful = true; // no enemies but those of the test
    bool bAutoBoss = false;
    std::string bossEnds; // w: won, l: lost
};

class BattleTest : public testing::Test, protected BattleObserver
{
protected:
    static constexpr int Hero = 1;
    static constexpr int Monster = 2;
    // Always hits, is always hit, and never lands a critical hit.
    static constexpr StatBlock Plain{{100, 0, 1000, 0, 0, 0, 1e12, 0}};

    BattleTest() { SetSkill({}); }

    // An effect of a skill: certain, on the target, without a buff. `changes` holds the columns that differ.
    static nlohmann::json Row(SkillEffectType type, double value, nlohmann::json changes = nlohmann::json::object());
    // Gives heroes and monsters this second skill, and restarts with one hero in a lobby without spawns.
    void SetSkill(std::vector<nlohmann::json> rows);
    BattleUnit& AddFoe(const StatBlock& stats = Plain, UnitKind kind = UnitKind::CHAR, int charId = Monster);

    BattleUnit& GetHero() { return battle.GetTeam(TeamSide::PLAYER).GetUnit(0); }
    BattleUnit& GetFoe(int index) { return battle.GetTeam(TeamSide::ENEMY).GetUnit(index); }
    // One hit of the second skill, with the nearest enemy as its target.
    void Strike(BattleUnit& caster, int hit = 2);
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
