// Recognises accidental taps for PointerInput: those that the player decided on before the target appeared. It
// remembers since when each target has been visible, and the last taps.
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
    void Reset();                     // what is visible next counts as seen

    void BeginTap(const SceneObject* receiver, Vec2 place); // null when nothing received it
    void EndTap() { m_taps.back().time = m_now; }
    void AcceptNewTargets(); // after other input: the player expects what it opens

    bool IsAccidental(const SceneObject& target, Vec2 place) const;

private:
    struct Target
    {
        uint64_t activation; // see SceneObject::GetActivationId
        Box box;
        double since; // when it appeared, or was last uncovered
    };
    // Taps in one place that follow each other closely form a sequence, which was decided on before its first tap.
    struct Tap
    {
        Vec2 place;
        Box target; // of the sequence
        double time;
        double decided;
        double pause; // a longer one ends the sequence
        bool wasReceived = false;
    };

    static void AddTargets(const SceneObject& object, const Box& window, double now, std::vector<Target>& targets);
    bool WasVisible(const SceneObject& target, double time) const;
    Tap MakeTap(Vec2 place) const;

    std::optional<std::vector<Target>> m_targets; // from the top down
    std::vector<Tap> m_taps;
    double m_now = 0;
};

} // namespace lantern
