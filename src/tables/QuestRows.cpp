#include "tables/QuestRows.h"

#include "tables/TableRow.h"

namespace lantern {

void QuestRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("type", m_eType);
    row.ReadNumber("progresstype", m_eProgressType);
    row.Read("progress", m_nProgress);
    row.Read("reward", m_rewards);
}

void GuideRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.ReadNumber("progresstype", m_eProgressType);
    row.Read("progress", m_nProgress);
    row.Read("storytext", m_nStoryText);
    row.Read("storyimage", m_nStoryImage);
    row.Read("reward", m_rewards);
}

void StoryRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.ReadNumber("progresstype", m_eProgressType);
    row.Read("progress", m_nProgress);
    row.Read("stage", m_nStage);
    row.Read("storytext", m_nStoryText);
    row.Read("storyimage", m_nStoryImage);
    row.Read("reward", m_rewards);
}

void MissionRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.ReadNumber("progresstype", m_eProgressType);
    row.Read("progress", m_nProgress);
}

void NoticeRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("stage", m_nStage);
    row.Read("datestart", m_nDateStart);
    row.Read("date", m_nDate);
    row.Read("reward", m_rewards);
}

void EventRow::Read(const TableRow& row)
{
    row.Read("eventtype", m_eEventType);
    row.Read("eventtype", m_ePassType);
    row.Read("datestart", m_nStartDate);
    row.Read("date", m_nEndDate);
    row.Read("titletext", m_nTitleText);
    row.Read("bg", m_strBackground);
}

} // namespace lantern
