// All quests of the player: those of the day, those that repeat, those of events. Everything that happens in the game
// is reported here; each quest knows what it counts.
#pragma once

#include "core/FeatureTypes.h"
#include "core/Reward.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/RecordList.h"

#include <cstdint>
#include <map>

namespace lantern {

class QuestRow;

class QuestProgress
{
public:
    void Init(const QuestRow& row);

    int GetId() const;
    const QuestRow& GetRow() const { return *m_row; }
    std::int64_t GetProgress() const { return m_progress; }
    void SetProgress(std::int64_t progress) { m_progress = progress; }
    bool IsReceived() const { return m_bReceived; }
    void SetReceived(bool bReceived) { m_bReceived = bReceived; }
    bool IsComplete() const;
    // Those that repeat pay for every time that they were fulfilled.
    bool IsRepeating() const;

    // True when this report reached the goal.
    bool AddProgressByKind(QuestProgressKind kind, std::int64_t count);
    // Takes what it pays; nothing when it isn't complete.
    void Receive(RewardList& rewards);
    void Restart();

    void VisitFields(DocumentFields& fields);

private:
    const QuestRow* m_row = nullptr;
    std::int64_t m_progress = 0;
    bool m_bReceived = false;
};

class QuestProgressBook : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;
    using QuestList = RecordList<QuestProgress>;

    void Init();

    // Quests of events count only while their event runs.
    void AddQuestProgress(QuestProgressKind kind, std::int64_t count);
    // What happened while the player was away: for all that repeat and for the roulette, whether it runs or not.
    void AddProgressAllWindows(QuestProgressKind kind, std::int64_t count);

    const QuestList& GetQuests(QuestType type) const { return m_quests.at(type); }
    bool HasCompleteQuest(QuestType type) const;
    bool HasCompletedDayOrRepeatQuest() const;
    int CountReceived(QuestType type) const;
    // Receives a quest, and tells the guide.
    void Receive(QuestProgress& quest, RewardList& rewards);

    void ResetDaily();
    void ResetRoulette();
    void ResetQuests(QuestType type); // to the start, without refreshing screens

    void VisitFields(DocumentFields& document);

private:
    void Report(QuestType type, QuestProgressKind kind, std::int64_t count);

    std::map<QuestType, QuestList> m_quests;
};

} // namespace lantern
