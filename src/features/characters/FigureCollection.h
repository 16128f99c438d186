// Figures on a shelf: each one that is owned makes all heroes stronger. Five of one make one of the next.
#pragma once

#include "player/shared/OwnedCard.h"
#include "player/shared/RecordList.h"
#include "player/shared/SummonResult.h"

#include <cstdint>
#include <span>
#include <vector>

namespace lantern {

class DrawTransaction;
class FigureRow;

class OwnedFigure final : public OwnedCard
{
public:
    using OwnedCard::OwnedCard;

    void Init(int id, const FigureRow& row);

    const FigureRow& GetRow() const { return *m_row; }
    int GetRarity() const override;
    static constexpr std::int64_t GetMaxLevel() { return 50; }
    double GetLevelUpCost() const; // EXP_FIGURE
    double GetStatPercent(int extraLevels = 0) const;
    UpgradeResult LevelUp();

    void VisitFields(DocumentFields& fields);

protected:
    SaveKind GetSaveKind() const override { return SaveKind::FIGURE; }

private:
    const FigureRow* m_row = nullptr;
};

class FigureCollection : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init();

    OwnedFigure* GetFigure(int id) const; // none, and a note, for an id that no figure has
    OwnedFigure* GetFigureByOrder(int order) const;
    const RecordList<OwnedFigure>& GetFigures() const { return m_figures; } // in the order of the list
    void SortByRarity();

    double SumStatValue() const; // per cent, of those that are owned
    bool HasEnoughCardsNoti() const;
    // Makes all that can be made; the result lists what came out.
    SummonResultList ComposeAll();
    SummonResultList DrawFigures(DrawTransaction& draw, int count, std::span<const float> rates);

    void VisitFields(DocumentFields& document) { document.Each("Figure", m_figures); }

private:
    RecordList<OwnedFigure> m_figures;
    std::vector<std::vector<int>> m_idsByRarity;
};

} // namespace lantern
