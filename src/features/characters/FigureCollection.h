// Collectible figures of heroes. Every owned one gives all heroes a bonus. Five copies combine into one of the next.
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

    OwnedFigure* GetFigure(int id) const; // null, with a log message, for an unknown id
    OwnedFigure* GetFigureByOrder(int order) const;
    const RecordList<OwnedFigure>& GetFigures() const { return m_figures; } // in display order
    void SortByRarity();

    double SumStatValue() const; // total bonus of the owned ones in per cent
    bool HasEnoughCardsNoti() const;
    // Combines all copies that can be combined. Returns the copies made of each figure.
    SummonResultList ComposeAll();
    SummonResultList DrawFigures(DrawTransaction& draw, int count, std::span<const float> rates);

    void VisitFields(DocumentFields& document) { document.Each("Figure", m_figures); }

private:
    RecordList<OwnedFigure> m_figures;
    std::vector<std::vector<int>> m_idsByRarity;
};

} // namespace lantern
