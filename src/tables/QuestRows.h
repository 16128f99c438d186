// Table rows of quests, guide, story, missions, notices and events. The id of a row is also the text id of its title.
#pragma once

#include "core/FeatureTypes.h"
#include "core/Reward.h"
#include "core/ShopTypes.h"

#include <cstdint>
#include <string>
#include <vector>

namespace lantern {

class TableRow;

class QuestRow
{
public:
    int GetId() const { return m_nId; }
    QuestType GetType() const { return m_eType; }
    QuestProgressKind GetProgressType() const { return m_eProgressType; } // the counted action
    int GetProgress() const { return m_nProgress; }                       // the goal
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    QuestType m_eType = QuestType::NONE;
    QuestProgressKind m_eProgressType = QuestProgressKind::NONE;
    int m_nProgress = 0;
    RewardList m_rewards;
};

class GuideRow
{
public:
    int GetId() const { return m_nId; }
    GuideProgressType GetProgressType() const { return m_eProgressType; } // the counted action
    int GetProgress() const { return m_nProgress; }                       // the goal
    int GetStoryText() const { return m_nStoryText; }                     // dialogue before it; 0: none
    int GetStoryImage() const { return m_nStoryImage; }                   // number of the portrait
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    GuideProgressType m_eProgressType = GuideProgressType::NONE;
    int m_nProgress = 0;
    int m_nStoryText = 0;
    int m_nStoryImage = 0;
    RewardList m_rewards;
};

class StoryRow
{
public:
    int GetId() const { return m_nId; }
    StoryProgressType GetProgressType() const { return m_eProgressType; } // the counted action
    int GetProgress() const { return m_nProgress; }                       // the goal
    int GetStage() const { return m_nStage; }                             // best stage that starts it
    int GetStoryText() const { return m_nStoryText; }                     // dialogue before it; 0: none
    int GetStoryImage() const { return m_nStoryImage; }                   // number of the portrait
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    StoryProgressType m_eProgressType = StoryProgressType::NONE;
    int m_nProgress = 0;
    int m_nStage = 0;
    int m_nStoryText = 0;
    int m_nStoryImage = 0;
    RewardList m_rewards;
};

class MissionRow
{
public:
    int GetId() const { return m_nId; }
    MissionProgressType GetProgressType() const { return m_eProgressType; } // the counted action
    int GetProgress() const { return m_nProgress; }                         // the goal

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    MissionProgressType m_eProgressType = MissionProgressType::NONE;
    int m_nProgress = 0;
};

// A notice with a gift, for a limited time.
class NoticeRow
{
public:
    int GetId() const { return m_nId; }
    std::int64_t GetStage() const { return m_nStage; } // required best stage
    int GetDateStart() const { return m_nDateStart; }
    int GetDate() const { return m_nDate; } // last day
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    std::int64_t m_nStage = 0;
    int m_nDateStart = 0;
    int m_nDate = 0;
    RewardList m_rewards;
};

class EventRow
{
public:
    EventType GetEventType() const { return m_eEventType; }
    PassType GetPassType() const { return m_ePassType; } // the event's pass
    int GetStartDate() const { return m_nStartDate; }
    int GetEndDate() const { return m_nEndDate; } // last day
    int GetTitleText() const { return m_nTitleText; }
    const std::string& GetBackground() const { return m_strBackground; } // sprite

    void Read(const TableRow& row);

private:
    EventType m_eEventType = EventType::NONE;
    PassType m_ePassType = PassType::NONE;
    int m_nStartDate = 0;
    int m_nEndDate = 0;
    int m_nTitleText = 0;
    std::string m_strBackground;
};

} // namespace lantern
