/*
 * Replaces the game's tables by small generated ones and sets up one hero in the lobby, so that
 * tests know each number. SetSkill loads the tables and fills the party before it returns the
 * battle to the lobby, as the restart builds on both. Tests then place targets with AddEnemy,
 * trigger single hits with HitWithSkill or let the battle run with Steps.
 */
#include "BattleFixture.h"

#include "tables/TableManager.h"

namespace lantern {

using nlohmann::json;

json BattleTest::Row(SkillEffectType type, double value, json changes)
{
    json row{{"id", 12},           {"skilltype", ToInt(type)}, {"distance", 2},    {"range", 0},
             {"rangepoint", 0},    {"raydistance", 0},         {"showrange", 0},   {"invoketype", "0"},
             {"bufftype", "none"}, {"target", "enemy"},        {"rate", 100},      {"value", value},
             {"bufftime", 10},     {"cooltime", 100},          {"camerashake", 0}, {"damagetexttype", "none"},
             {"bufficon", "none"}};
    // Keys in changes overwrite the defaults above, and new keys are added.
    row.update(changes);
    return row;
}

void BattleTest::SetSkill(std::vector<json> rows)
{
    json skills = json::array({Row(SkillEffectType::ACTION_ATTACK_DAMAGE, 1, {{"id", 11}, {"cooltime", 1}})});
    for (const json& row : rows)
        skills.push_back(row);
    json characters = json::array();
    for (const int id : {Hero, Monster, 43211}) {
        json row{{"id", id},    {"player", 0},       {"roletype", id == Hero ? "MELEE" : "DEFENSE"},
                 {"rarity", 0}, {"attack", 1},       {"defense", 1},
                 {"hp", 1},     {"prefab", "Nobody"}};
        for (const int slot : {1, 2, 3}) {
            const std::string number = std::to_string(slot);
            // Slot 1 holds the plain attack 11. Slot 2 holds 12, the default id of Row, unless
            // rows is empty; slot 3 stays 0.
            row["skill" + number] = slot == 1 ? 11 : slot == 2 && !rows.empty() ? 12 : 0;
            row["skilltime" + number] = {15, 30, 45}; // hits at 0.5 and 1 s, ends at 1.5 s
            row["skilltype" + number] = "NONE";
            row["skilleffect" + number] = row["skilleffectmy" + number] = "0";
        }
        characters.push_back(row);
    }
    Tables().Load(LanguageType::ENG, [&](std::string_view table) {
        return table == "Skill" ? skills.dump() : table == "Character" ? characters.dump() : "[]";
    });

    host.party = {{.slot = 0, .charId = Hero, .stats = Plain}};
    battle.SetHost(&host);
    battle.SetObserver(this);
    battle.ReturnToLobby();
}

BattleUnit& BattleTest::AddEnemy(const StatBlock& stats, UnitKind kind, int charId)
{
    BattleTeam& team = battle.GetTeam(TeamSide::ENEMY);
    for (BattleUnit& unit : team) {
        if (unit.IsSpawned())
            continue;
        unit.Init(charId, 0, kind);
        unit.SetStats(stats, true);
        // Index 0 stands at distance 1, index 1 at 1.6, so the lowest index is the nearest target.
        unit.Spawn(GetHero().GetPosition() + Vec3{1 + 0.6f * unit.GetIndex(), 0, 0}, {-1, 0, 0});
        return unit;
    }
    // With no free unit left, the first one is returned unchanged.
    return team.GetUnit(0);
}

void BattleTest::HitWithSkill(BattleUnit& caster, int hit)
{
    // Drops an earlier target, so that enemies added since then are considered.
    caster.ClearTarget();
    caster.FindTarget();
    battle.GetSkillExecutor().ExecuteHit(caster, caster.GetSkills().at(1), hit);
}

void BattleTest::Steps(int count)
{
    for (int i = 0; i < count; ++i)
        battle.Step();
}

} // namespace lantern
