// Detects accidental taps: those on which the player decided before the target appeared. Keeps the time since when each
// target has been visible, and the last taps.
#pragma once

#include "engine/scene/Geometry.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace lantern {

class SceneObject;

class TapFilter
{
public:
    void RecordFrame(double seconds); // since the last frame
    void Reset();                     // the targets of the next frame count as known to the player

    void BeginTap(const SceneObject* receiver, Vec2 position); // null if no target received it
    void EndTap() { m_taps.back().time = m_now; }
    void AcceptNewTargets(); // after other input: the player expects what it opens

    bool IsAccidental(const SceneObject& target, Vec2 position) const;

private:
    struct Target
    {
        uint64_t activation; // see SceneObject::GetActivationId
        Box box;
        double since; // when it appeared, or was last uncovered
    };
    // Taps at one position in quick succession form a sequence, on which the player decided before its first tap.
    struct Tap
    {
        Vec2 position;
        Box target; // button or page that the sequence is on: taps within it may lie further apart
        double time;
        double decided;
        double pause; // a longer one ends the sequence
        bool wasReceived = false;
    };

    static void AddTargets(const SceneObject& object, const Box& window, double now, std::vector<Target>& targets);
    bool WasVisible(const SceneObject& target, double time) const;
    Tap MakeTap(Vec2 position) const;

    std::optional<std::vector<Target>> m_targets; // from the top down
    std::vector<Tap> m_taps;
    double m_now = 0;
};

} // namespace lantern
