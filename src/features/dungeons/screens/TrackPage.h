// Training, tap hunt and dodge run: the best result, the next target, and a reward for each one that is reached.
#pragma once

#include "core/BattleTypes.h"
#include "core/GoodsTypes.h"
#include "features/dungeons/screens/DungeonPage.h"

#include <string>

namespace lantern {

class RewardTrack;

struct TrackInfo
{
    BattleType type;
    RewardTrack& (*getTrack)();
    std::string (*format)(double value);
    GoodsType goods;                             // paid for a step
    int reward;                                  // and how much of it
    bool bHasNews = true;                        // a dot on the way in while there is no result of the day
    void (*enter)() = nullptr;                   // none: the battle begins
    std::string (*boast)(double best) = nullptr; // text about a record, for the world chat
};

class TrackPage : public DungeonPage
{
public:
    explicit TrackPage(const TrackInfo& info) : m_info(info) {}

    void OnCreate() override;
    void Reset(ListScroll scroll) override;

private:
    void Claim();

    const TrackInfo& m_info;
};

extern const TrackInfo TrainingTrack;
extern const TrackInfo TouchTrack;
extern const TrackInfo AvoidTrack;

} // namespace lantern
