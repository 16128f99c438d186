/*
 * Maps a battle type to what sets its ladder apart: the auto option, the next index, the stage
 * lookup and the screen. Views and result screens work through these function pointers and so
 * share their code. The entries are static, so callers can keep the reference they get.
 */
#include "features/dungeons/screens/StageLadder.h"

#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/screens/LadderStageView.h"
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

// The rewards point into the table row and aren't copied. A missing row gives null rewards, which
// callers test to learn that there is no such stage.
template <class Row>
LadderStage MakeStage(const Row* row)
{
    return row ? LadderStage{row->GetStage(), &row->GetRewards()} : LadderStage{0, nullptr};
}

template <class Screen>
LadderStageView* OpenStage(int index)
{
    return Open<Screen>(index);
}

// The order is free, since entries are found by type, but of two with the same type the first
// would win.
constexpr std::array Ladders = {
    StageLadder{BattleType::TOWER, AutoOptions::Tower, [] { return Player().Tower().GetIndex(); },
                [](int index) { return MakeStage(Tables().GetTower(index)); }, OpenStage<UIPopupTowerView>},
    StageLadder{BattleType::TOWER_CHAR, AutoOptions::TowerChar, [] { return Player().TowerChar().GetFloor(); },
                [](int index) { return MakeStage(Tables().GetTowerChar(index)); }, OpenStage<UIPopupTowerCharView>},
    StageLadder{BattleType::ADVENTURE, AutoOptions::Adventure, [] { return Player().Adventure().GetIndex(); },
                [](int index) { return MakeStage(Tables().GetAdventureStage(index)); },
                OpenStage<UIPopupAdventureView>},
};

} // namespace

const StageLadder& GetStageLadder(BattleType type)
{
    const auto* ladder = std::ranges::find(Ladders, type, &StageLadder::type);
    // Asking for a battle type without a ladder throws, so callers needn't test the result.
    if (ladder == Ladders.end())
        throw std::logic_error(fmt::format("{} has no entry in the table of stage ladders.", EnumName(type)));
    return *ladder;
}

} // namespace lantern
