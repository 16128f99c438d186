// Spawns the enemies of every kind of battle: when, how many, which characters and where.
#pragma once

namespace lantern {

class BattleTeam;
struct SpawnRule;

class EnemySpawner
{
public:
    explicit EnemySpawner(BattleTeam& team) : m_team(team) {}

    void Reset(); // the next ones come as at the beginning of a battle
    void SetTimer(float seconds) { m_timer = seconds; }
    void Tick();

private:
    bool IsWaveDue() const;
    void Spawn(const SpawnRule& rule);

    BattleTeam& m_team;
    float m_timer = 0; // seconds since the last ones came
    int m_wave = 0;    // how often they have come, where that has an end
};

} // namespace lantern
