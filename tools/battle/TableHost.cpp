/*
 * Makes a party from character rows and hands it to battles through the BattleHost interface, with
 * no player behind it. The constructor computes the stats once, and GetParty and CalcStats read
 * them from m_party. Stage data is looked up at each request from m_stage, so a victory that
 * raises the number takes effect with the next GetStage.
 */
#include "TableHost.h"

#include "battle/EnemyStats.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

TableHost::TableHost(std::vector<int> heroes, double growth, int stage) : m_stage(stage)
{
    using enum StatType;
    // A tenth of every hero's grown stats goes to the whole party, so this sum must be complete
    // before the first member is made. With growth 2 and attacks of 100 and 200 it is 20 + 40 =
    // 60, and the heroes get 260 and 460.
    StatBlock together{};
    for (const int id : heroes)
        for (const StatType stat : {ATTACK, DEFENSE, HP, HP_RECOVER})
            together[stat] += Tables().GetCharacter(id).GetStat(stat) * 0.1 * growth;
    // Slots follow the order of the roles, not that of the ids: a support hero listed before a
    // defender still stands behind him.
    int order = 0;
    for (const RoleType role : {RoleType::DEFENSE, RoleType::MELEE, RoleType::RANGE, RoleType::SUPPORT})
        for (const int id : heroes) {
            const CharacterRow& row = Tables().GetCharacter(id);
            if (row.GetRoleType() != role)
                continue;
            PartyMember member{.slot = order++, .charId = id};
            for (const StatType stat : {ATTACK, DEFENSE, HP, HP_RECOVER})
                member.stats[stat] = row.GetStat(stat) * growth + together[stat];
            member.stats[CRI_RATE] = 10;
            member.stats[CRI_DMG] = 50;
            member.stats[HIT] = 100;
            member.stats[DODGE] = 50;
            m_party.push_back(member);
        }
}

std::vector<PartyMember> TableHost::GetParty(TeamSide side, BattleType type, int)
{
    // An enemy party is a copy of the heroes, except in ADVANCEMENT, where the table names the
    // enemies.
    if (side == TeamSide::PLAYER || type != BattleType::ADVANCEMENT)
        return m_party;
    std::vector<PartyMember> party;
    const auto& ids = Tables().GetAdvancement(m_stage).GetCharIds();
    // An id of 0 leaves its slot empty without moving the others: ids 5, 0, 7 fill slots 0 and 2.
    for (int slot = 0; slot < static_cast<int>(ids.size()); ++slot)
        if (ids[slot] > 0)
            party.push_back({slot, ids[slot], 0, MakeEnemyStats(type, GetStage(type))});
    return party;
}

StatBlock TableHost::CalcStats(int charId, bool)
{
    // The character must be one of the heroes, since the search result is used directly.
    return std::ranges::find(m_party, charId, &PartyMember::charId)->stats;
}

BattleStage TableHost::GetStage(BattleType type)
{
    BattleStage stage{.level = m_stage, .index = m_stage};
    // The getters differ between tables. The checks at compile time copy monsters and a boss just
    // from rows that have them.
    const auto take = [&](const auto& row) {
        stage.level = row.GetStage();
        if constexpr (requires { row.GetMonster1(); }) {
            stage.monster1 = row.GetMonster1();
            stage.monster2 = row.GetMonster2();
        }
        if constexpr (requires { row.GetBoss(); })
            stage.boss = row.GetBoss();
    };
    switch (type) {
    case BattleType::ADVENTURE:
        take(*Tables().GetAdventureStage(m_stage));
        break;
    case BattleType::TOWER:
        take(*Tables().GetTower(m_stage));
        break;
    case BattleType::TOWER_CHAR:
        take(*Tables().GetTowerChar(m_stage));
        // Runs through 22 ids in turn: stage 21 gives 40422, and stage 22 starts again at 40401.
        // It comes after take, which may set a boss too.
        stage.boss = 40401 + m_stage % 22;
        break;
    case BattleType::RELIC_DUNGEON:
        take(Tables().GetRelicDungeon(m_stage));
        break;
    case BattleType::ADVANCEMENT:
        take(Tables().GetAdvancement(m_stage));
        break;
    case BattleType::DAILY_DUNGEON: {
        // Rounds to whole hundreds: stage 0 gives level 100, and stage 1 gives 328, thus 300.
        const double value = std::round((m_stage * 0.01 + 1) * std::pow(m_stage + 1, 1.7) * 100);
        stage.level = static_cast<std::int64_t>(std::round(value / 100) * 100);
        break;
    }
    case BattleType::EVENT_DUNGEON:
        stage.level = 50 * m_stage + 1;
        break;
    case BattleType::BOSS_RAID:
        // Also in hundreds: stage 2 gives 10068, thus 10100.
        stage.level =
            static_cast<std::int64_t>(std::round(std::round(std::pow(m_stage, 1.2) * 900 + 8000) / 100) * 100);
        break;
    default:
        if (Tables().GetDungeonStageCount(type) > 0)
            take(Tables().GetDungeon(type, m_stage));
    }
    return stage;
}

void TableHost::EndStageBoss(bool bClear, BattleObserver&)
{
    if (bClear)
        ++m_stage;
}

} // namespace lantern
