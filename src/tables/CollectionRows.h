// Table rows of pets, figures and relics.
#pragma once

#include "core/StatTypes.h"

#include <cstdint>
#include <string>
#include <vector>

namespace lantern {

class TableRow;

class PetData
{
public:
    int GetId() const { return m_nId; }
    bool IsEnabled() const { return m_bEnabled; }
    const std::string& GetModelName() const { return m_strModel; }
    int GetRarity() const { return m_nRarity; }
    BonusStatType GetStatType() const { return m_eStatType; }
    double GetValue() const { return m_fValue; }                // per cent
    BonusStatType GetStatType2() const { return m_eStatType2; } // NONE: only one
    double GetValue2() const { return m_fValue2; }
    std::string GetIconName() const { return "Icon_" + m_strModel; }
    std::string GetRarityText() const { return "Rarity" + std::to_string(m_nRarity); } // sprite of the frame

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    bool m_bEnabled = false;
    std::string m_strModel;
    int m_nRarity = 0;
    BonusStatType m_eStatType = BonusStatType::NONE;
    double m_fValue = 0;
    BonusStatType m_eStatType2 = BonusStatType::NONE;
    double m_fValue2 = 0;
};

// A collectible figurine of a hero, with a stat bonus for the whole party.
class FigureRow
{
public:
    int GetId() const { return m_nId; }
    const std::string& GetIconName() const { return m_strIcon; }
    int GetRarity() const { return m_nRarity; }
    int GetGrade() const { return m_nGrade; }
    int GetOrder() const { return m_nOrder; } // index in the list
    double GetValue() const { return m_fValue; }
    double GetExp() const { return m_fExp; }
    int GetCharId() const { return m_nCharId; } // the hero that it shows
    std::string GetRarityFrameName() const { return "Rarity" + std::to_string(m_nRarity); }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    std::string m_strIcon;
    int m_nRarity = 0;
    int m_nGrade = 0;
    int m_nOrder = 0;
    double m_fValue = 0;
    double m_fExp = 0;
    int m_nCharId = 0;
};

class RelicRow
{
public:
    int GetId() const { return m_nId; }
    RelicType GetRelicType() const { return m_eRelicType; }
    RelicEffectType GetEffectType() const { return m_eEffectType; }
    float GetValue() const { return m_fValue; } // per cent for each level
    int GetLevelMax() const { return m_nLevelMax; }
    int GetRarity() const { return m_nRarity; }
    std::string GetIconName() const { return "R_" + std::to_string(m_nId); }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    RelicType m_eRelicType = RelicType::NONE;
    RelicEffectType m_eEffectType = RelicEffectType::NONE;
    float m_fValue = 0;
    int m_nLevelMax = 0;
    int m_nRarity = 0;
};

} // namespace lantern
