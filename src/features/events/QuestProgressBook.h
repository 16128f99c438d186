// Progress of all quests: daily, repeating and event quests. The game reports events here, and each quest counts those
// of its kind.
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
    // Repeating quests give their reward once for each time that the goal was reached.
    bool IsRepeating() const;

    // Returns true when this reaches the goal.
    bool AddProgressByKind(QuestProgressKind kind, std::int64_t count);
    // Claims the rewards; none if the quest isn't complete.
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

    // Event quests only count while their event runs.
    void AddQuestProgress(QuestProgressKind kind, std::int64_t count);
    // For progress made while the player was away. Only counts for repeating quests and those of the roulette, even if
    // their event isn't running.
    void AddProgressAllWindows(QuestProgressKind kind, std::int64_t count);

    const QuestList& GetQuests(QuestType type) const { return m_quests.at(type); }
    bool HasCompleteQuest(QuestType type) const;
    bool HasCompletedDayOrRepeatQuest() const;
    int CountReceived(QuestType type) const;
    // Claims the rewards of a quest, and reports it to the guide.
    void Receive(QuestProgress& quest, RewardList& rewards);

    void ResetDaily();
    void ResetRoulette();
    void ResetQuests(QuestType type); // doesn't refresh screens

    void VisitFields(DocumentFields& document);

private:
    void Report(QuestType type, QuestProgressKind kind, std::int64_t count);

    std::map<QuestType, QuestList> m_quests;
};

} // namespace lantern
