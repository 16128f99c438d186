// Pages of the daily dungeon and the boss raid: the next stage, its reward, and buttons to enter or quick-clear it with
// the tickets of the day.
#pragma once

#include "core/BattleTypes.h"
#include "core/FeatureTypes.h"
#include "core/GoodsTypes.h"
#include "engine/async/Task.h"
#include "ui/shared/TabbedScreen.h"

#include <cstdint>

namespace lantern {

enum class TextId : int;

class PlayerData;

struct DailyBattleInfo
{
    BattleType type;
    TextId name;
    GoodsType ticket;
    GoodsType reward;
    int ticketsPerDay;
    int (*getStageIndex)();
    std::int64_t (*getReward)(const PlayerData& player, int count);
    Task<> (*grant)(PlayerData& player, std::int64_t amount, int count, int day);
    StoryProgressType story;
    bool bStoryCountsSweeps; // each single one; else a sweep counts once
};

class DailyBattlePage : public ScreenPage
{
public:
    explicit DailyBattlePage(const DailyBattleInfo& info) : m_info(info) {}

    void OnCreate() override;
    void Refresh(ListScroll scroll) override;
    void Enter();

private:
    void OnClickSweep();
    Task<> SweepAsync(int count);

    const DailyBattleInfo& m_info;
};

extern const DailyBattleInfo DailyDungeon;
extern const DailyBattleInfo BossRaid;

} // namespace lantern
