// Progress in limited-time events: dice board, roulette, repeating event, event dungeons.
#pragma once

#include "core/FeatureTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <map>

namespace lantern {

class DiceBoardRow;

class EventStatus : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Clear();

    int GetDiceIndex() const { return m_diceIndex; } // position on the dice board
    void SetDiceIndex(int cell);
    int GetDiceFinishCount() const { return m_diceFinishCount; } // laps
    void SetDiceFinishCount(int laps) { m_diceFinishCount = laps; }
    const DiceBoardRow& GetDiceBoardCell() const;

    // Stages cleared of an event dungeon; 0 for the other events.
    int GetStageCount(EventType event) const;
    void SetStageCount(EventType event, int count);
    EventType GetSelectedEvent() const { return m_eSelectedEvent; } // event dungeon on the screen or in battle
    void SetSelectedEvent(EventType event) { m_eSelectedEvent = event; }
    int GetSelectedStageCount() const { return GetStageCount(m_eSelectedEvent); }

    static bool IsInWindow(EventType event); // whether it runs today
    bool IsEventOpen(EventType event) const; // runs today, and has something to claim or to play
    bool IsAnyEventOpen() const;
    // Resets the player's progress in the event. Nothing is saved here.
    void ResetEventProgress(EventType event);

    void VisitFields(DocumentFields& document);

private:
    int m_diceIndex = 0;
    int m_diceFinishCount = 0;
    std::map<EventType, int> m_stageCounts; // of the event dungeons
    EventType m_eSelectedEvent = EventType::EVENT_DUNGEON01;
};

} // namespace lantern
