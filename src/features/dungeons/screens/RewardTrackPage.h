// Pages of the reward tracks (training, tap hunt, dodge run): the best result, the next target, and its reward.
#pragma once

#include "core/BattleTypes.h"
#include "core/GoodsTypes.h"
#include "ui/shared/TabbedScreen.h"

#include <string>

namespace lantern {

class RewardTrack;

struct RewardTrackInfo
{
    BattleType type;
    RewardTrack& (*getTrack)();
    std::string (*format)(double value);
    GoodsType goods;                             // reward of each step
    int reward;                                  // its amount
    bool bHasNotification = true;                // a dot on the button until there is a result
    void (*enter)() = nullptr;                   // null: starts the battle
    std::string (*boast)(double best) = nullptr; // world chat message about a record
};

class RewardTrackPage : public ScreenPage
{
public:
    explicit RewardTrackPage(const RewardTrackInfo& info) : m_info(info) {}

    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

private:
    void Claim();

    const RewardTrackInfo& m_info;
};

extern const RewardTrackInfo TrainingTrack;
extern const RewardTrackInfo TouchTrack;
extern const RewardTrackInfo AvoidTrack;

} // namespace lantern
