/*
 * Maps each climb to its auto option, its progress, its stage table and its screen, so that views
 * and results can handle towers and adventure alike. The entries hold plain functions, which read
 * the player and the tables at the time of the call.
 */
#include "features/dungeons/screens/Climb.h"

#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/screens/ClimbView.h"
#include "features/dungeons/TowerProgress.h"
#include "player/PlayerData.h"
#include "tables/TableManager.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <stdexcept>

namespace lantern {

namespace {

// A missing row becomes a stage without rewards, which ClimbResult takes as the end of the climb.
// The rewards are borrowed from the row, not copied.
template <class Row>
ClimbStage MakeStage(const Row* row)
{
    return row ? ClimbStage{row->GetStage(), &row->GetRewards()} : ClimbStage{0, nullptr};
}

// Gives the differently typed screens one signature, as ClimbInfo::open needs.
template <class Screen>
ClimbView* OpenStage(int index)
{
    return Open<Screen>(index);
}

constexpr std::array Climbs = {
    ClimbInfo{BattleType::TOWER, AutoOptions::Tower, [] { return Player().Tower().GetIndex(); },
              [](int index) { return MakeStage(Tables().GetTower(index)); }, OpenStage<UIPopupTowerView>},
    ClimbInfo{BattleType::TOWER_CHAR, AutoOptions::TowerChar, [] { return Player().TowerChar().GetFloor(); },
              [](int index) { return MakeStage(Tables().GetTowerChar(index)); }, OpenStage<UIPopupTowerCharView>},
    ClimbInfo{BattleType::ADVENTURE, AutoOptions::Adventure, [] { return Player().Adventure().GetIndex(); },
              [](int index) { return MakeStage(Tables().GetAdventureStage(index)); }, OpenStage<UIPopupAdventureView>},
};

} // namespace

// The reference stays valid for the whole run, so views and results may keep it. A type without an
// entry throws.
const ClimbInfo& GetClimb(BattleType type)
{
    const auto* climb = std::ranges::find(Climbs, type, &ClimbInfo::type);
    if (climb == Climbs.end())
        throw std::logic_error(fmt::format("{} is missing in the table of climbs.", EnumName(type)));
    return *climb;
}

} // namespace lantern
