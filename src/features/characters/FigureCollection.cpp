/*
 * Manages figures from the draw through combining and levelling to the bonus they give. Init
 * creates one entry per table row and groups the IDs by rarity; DrawFigures picks from these
 * groups, adds copies and pays figure experience, which LevelUp then spends. ComposeAll follows
 * the order numbers of the rows instead and turns copies of one figure into the next. Neither
 * drawing nor combining goes by list position, so sorting for display doesn't affect them.
 */
#include "features/characters/FigureCollection.h"

#include "core/constants/Growth.h"
#include "core/constants/Party.h"
#include "core/LogUtil.h"
#include "core/Random.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/shared/Growth.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <array>

namespace lantern {

// --- one figure ---

void OwnedFigure::Init(int id, const FigureRow& row)
{
    m_row = &row;
    InitCard(id);
}

int OwnedFigure::GetRarity() const
{
    return m_row->GetRarity();
}

// Rarity weighs five times as much as grade. At level 10 with rarity 2 and grade 3 the cost is 10
// * 7 * 1 * 14 + 100 = 1080.
double OwnedFigure::GetLevelUpCost() const
{
    const double level = static_cast<double>(m_level);
    return level * 7 * std::max(1.0, level - 48) * (5 * GetRarity() + m_row->GetGrade() + 1) + 100;
}

// Level 1 counts as no growth step, hence the minus one. Passing 1 for extraLevels gives the value
// of the next level.
double OwnedFigure::GetStatPercent(int extraLevels) const
{
    return Grow(m_row->GetValue(), 0.06, m_level + extraLevels - 1);
}

// The price is that of the current level, so it's taken before the level is raised. Unless Buy
// returns Done, level and story progress stay as they are.
UpgradeResult OwnedFigure::LevelUp()
{
    const UpgradeResult result = Buy(m_level >= GetMaxLevel(), GoodsType::EXP_FIGURE, GetLevelUpCost(), m_usedExp);
    if (result != UpgradeResult::Done)
        return result;
    SetLevel(m_level + 1);
    Player().Story().AddProgress(StoryProgressType::FIGURE_LEVELUP, 1);
    OnUpgraded();
    return result;
}

void OwnedFigure::VisitFields(DocumentFields& fields)
{
    fields.Required("Quantity", m_quantity);
    fields.Required("Level", m_level);
    fields.Required("Lock", m_bLocked);
    fields.Required("UsedEXP", m_usedExp);
}

// --- all figures ---

void FigureCollection::Init()
{
    m_figures.Clear();
    // One group per rarity from 0 to TopRarity; at() below throws for a rarity outside. Each group
    // keeps the order of the table, and DrawFigures uses the position in it as an index, so moving
    // rows changes which figures can be drawn.
    m_idsByRarity.assign(GameConstants::TopRarity + 1, {});
    for (const FigureRow& row : Tables().GetFigureRows()) {
        m_figures.Add(row.GetId(), Player()).Init(row.GetId(), row);
        m_idsByRarity.at(row.GetRarity()).push_back(row.GetId());
    }
}

OwnedFigure* FigureCollection::GetFigure(int id) const
{
    OwnedFigure* figure = m_figures.Find(id);
    if (!figure)
        LogUtil::Log("찾는 캐릭터 ID 가 없음: {}", id);
    return figure;
}

OwnedFigure* FigureCollection::GetFigureByOrder(int order) const
{
    const auto found = std::ranges::find_if(
        m_figures, [order](const OwnedFigure* figure) { return figure->GetRow().GetOrder() == order; });
    return found != m_figures.end() ? *found : nullptr;
}

// Lowest rarity first, unlike the list of heroes.
void FigureCollection::SortByRarity()
{
    m_figures.Sort(
        [](const OwnedFigure& one, const OwnedFigure& other) { return one.GetRarity() < other.GetRarity(); });
}

double FigureCollection::SumStatValue() const
{
    double sum = 0;
    for (const OwnedFigure* figure : m_figures)
        if (!figure->IsLocked())
            sum += figure->GetStatPercent();
    return sum;
}

bool FigureCollection::HasEnoughCardsNoti() const
{
    const int last = static_cast<int>(m_figures.size()) - 1; // can't be combined further
    return std::ranges::any_of(m_figures, [last](const OwnedFigure* figure) {
        return figure->GetRow().GetOrder() != last && figure->GetQuantity() >= GameConstants::FigureCardStep;
    });
}

// Goes up the order numbers, which must run from 0 without gaps, so that new copies can be
// combined again at once. With five copies per step, 12 copies of figure 0 make 2 and leave 2;
// figure 1 with 4 copies then has 6, makes 1 and leaves 1. The result lists 2 of figure 1 and 1 of
// figure 2, including copies already used up.
SummonResultList FigureCollection::ComposeAll()
{
    SummonResultList results;
    std::int64_t made = 0; // copies of the next figure
    const int count = static_cast<int>(m_figures.size());
    for (int order = 0; order < count; ++order) {
        OwnedFigure* figure = GetFigureByOrder(order);
        if (!figure)
            break;
        if (made > 0) {
            figure->AddQuantity(made);
            results.emplace_back(figure->GetId(), static_cast<int>(made));
        }
        if (order + 1 == count)
            break;
        made = figure->GetQuantity() / GameConstants::FigureCardStep;
        figure->SetQuantity(figure->GetQuantity() - made * GameConstants::FigureCardStep);
    }
    return results;
}

SummonResultList FigureCollection::DrawFigures(DrawTransaction& draw, int count, std::span<const float> rates)
{
    // Only the first five figures of each rarity can be drawn, with these rates; of the top rarity only the first.
    std::array<float, GameConstants::FigureSummonRates.size()> indexRates{};
    std::ranges::copy(GameConstants::FigureSummonRates, indexRates.begin());

    SummonResultList results;
    Random& random = draw.random;
    for (int pull = 0; pull < count; ++pull) {
        const int rarity = PickByRate(rates, random.NextPercent());
        // A pull without a rarity yields no figure, so the results can hold fewer copies than
        // count.
        if (rarity < 0)
            continue;
        // The top rarity takes no second random number.
        const int index = rarity == GameConstants::TopRarity ? 0 : PickByRate(indexRates, random.NextPercent());
        const std::vector<int>& ids = m_idsByRarity.at(rarity);
        if (index >= 0 && index < static_cast<int>(ids.size()))
            results.Count(ids[index]);
    }
    results.SortById();
    // Credited once per figure after all pulls: three pulls of the same one add 3 copies and three
    // times its experience. The IDs come from Init's groups, so GetFigure finds them.
    for (const SummonResultEntry& entry : results) {
        OwnedFigure* figure = GetFigure(entry.GetId());
        figure->AddQuantity(entry.GetCount());
        Player().Profile().AddGoods(GoodsType::EXP_FIGURE, figure->GetRow().GetExp() * entry.GetCount());
    }
    return results;
}

} // namespace lantern
