// Spawns the enemies of every battle type.
#pragma once

namespace lantern {

class BattleTeam;
struct SpawnRule;

class EnemySpawner
{
public:
    explicit EnemySpawner(BattleTeam& team) : m_team(team) {}

    void Reset(); // for a new battle
    void SetTimer(float seconds) { m_timer = seconds; }
    void Tick();

private:
    bool IsWaveDue() const;
    void SpawnEnemies(const SpawnRule& rule);

    BattleTeam& m_team;
    float m_timer = 0; // seconds since the last spawn
    int m_wave = 0;    // spawned waves; 0 for battles with endless enemies
};

} // namespace lantern
