#include "tables/HeroRows.h"

#include "core/constants/Battle.h"
#include "core/constants/Growth.h"
#include "core/LogUtil.h"
#include "tables/TableRow.h"

#include <cmath>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr float FramesPerSecond = 30; // skill times in the table are frames

SkillSlotTiming ReadTiming(const TableRow& row, int slot)
{
    SkillSlotTiming timing;
    row.Read(fmt::format("skill{}", slot), timing.skillId);
    const std::string column = fmt::format("skilltime{}", slot);
    row.Read(column, timing.hitTimes);
    if (timing.hitTimes.empty())
        row.Fail(column, "it has no time");
    for (float& time : timing.hitTimes)
        time /= FramesPerSecond;
    timing.endTime = timing.hitTimes.back();
    timing.hitTimes.pop_back();
    return timing;
}

std::vector<SkillSlotType> ReadSkillTypes(const TableRow& row)
{
    std::vector<SkillSlotType> types(GameConstants::CharSkillEntryCount);
    for (std::size_t slot = 0; slot < types.size(); ++slot) {
        row.Read(fmt::format("skilltype{}", slot + 1), types[slot].castType);
        row.ReadOptional(fmt::format("skilleffect{}", slot + 1), types[slot].effect, "0");
        row.ReadOptional(fmt::format("skilleffectmy{}", slot + 1), types[slot].ownEffect, "0");
    }
    return types;
}

} // namespace

void CharacterRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("player", m_bPlayer);
    row.Read("roletype", m_eRoleType);
    row.Read("rarity", m_nRarity);
    row.Read("attack", m_stats[StatType::ATTACK]);
    row.Read("defense", m_stats[StatType::DEFENSE]);
    row.Read("hp", m_stats[StatType::HP]);
    m_stats[StatType::HP_RECOVER] = std::round(m_stats[StatType::HP] * GameConstants::PowerFactor);
    row.Read("prefab", m_strModel);
    for (int slot = 1; slot <= GameConstants::CharSkillEntryCount; ++slot)
        m_skillTimings.push_back(ReadTiming(row, slot));
    m_skillTypes = ReadSkillTypes(row);
}

SkillActivation SkillRow::GetActivation() const
{
    constexpr int FirstPassive = 14001;
    return ToInt(m_eSkillType) >= FirstPassive ? SkillActivation::PASSIVE : SkillActivation::ACTIVE;
}

void SkillRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.ReadNumber("skilltype", m_eSkillType);
    row.Read("distance", m_fDistance);
    row.Read("range", m_fRange);
    row.Read("rangepoint", m_fRangePoint);
    row.Read("raydistance", m_fRayDistance);
    row.Read("showrange", m_bShowRange);
    std::string invoke;
    row.Read("invoketype", invoke);
    if (invoke == "LAST")
        m_eInvokeType = SkillInvokeType::LAST;
    else if (invoke != "0")
        row.ReportUnknown("invoketype", invoke, fmt::format("TableSkill Null InvokeType: {}", m_nId));
    row.ReadWord("bufftype", m_eBuffCategory, "TableSkill Null bufftype: ");
    row.ReadWord("target", m_eTarget, "TableSkill Null TargetType: ");
    row.Read("rate", m_fRate);
    row.Read("value", m_fValue);
    int buffTime = 0;
    row.Read("bufftime", buffTime);
    m_fBuffTime = static_cast<float>(buffTime);
    row.Read("cooltime", m_fCoolTime);
    row.Read("camerashake", m_fCameraShake);
    row.ReadWord("damagetexttype", m_eTextFormat, "TableSkill Null valuetext1: ");
    row.ReadOptional("bufficon", m_strBuffIcon, "none");
    if (m_eBuffCategory != BuffCategory::NONE && m_strBuffIcon.empty())
        LogUtil::Log("버프 아이콘 설정 안됨! SKILL ID: {}", m_nId);
}

void CostumeRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("charid", m_nCharId);
    row.Read("enable", m_bEnabled);
    row.Read("prefab", m_strModel);
    m_skillTypes = ReadSkillTypes(row);
}

void PotentialRow::Read(const TableRow& row)
{
    row.ReadNumber("id", m_eStatType);
    m_values = row.ReadRates();
}

void TranscendRow::Read(const TableRow& row)
{
    for (std::size_t rarity = 0; rarity < m_quantities.size(); ++rarity)
        row.Read(fmt::format("rarity{}", rarity), m_quantities[rarity]);
}

void AdvancementRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("stage", m_nStage);
    row.Read("statup", m_nStatUp);
    row.Read("reward", m_rewards);
    for (std::size_t slot = 0; slot < m_charIds.size(); ++slot)
        row.Read(fmt::format("char{}", slot + 1), m_charIds[slot]);
}

} // namespace lantern
