// The cancellation scope of tasks, such as those of a scene object, a routine or the session. Scheduler::Cancel ends
// all tasks in it.
#pragma once

#include <memory>

namespace lantern {

class TaskScope
{
public:
    TaskScope() = default; // belongs to nothing: never cancelled

    static TaskScope Create() { return TaskScope(std::make_shared<State>()); }
    // Ends with `parent` at the latest.
    static TaskScope CreateWithin(const TaskScope& parent)
    {
        return TaskScope(std::make_shared<State>(State{.parent = parent.m_state}));
    }

    explicit operator bool() const { return m_state != nullptr; }

    bool IsCancelled() const
    {
        for (const State* state = m_state.get(); state; state = state->parent.get())
            if (state->cancelled)
                return true;
        return false;
    }

    bool IsWithin(const TaskScope& other) const
    {
        for (const State* state = m_state.get(); state; state = state->parent.get())
            if (state == other.m_state.get())
                return true;
        return false;
    }

private:
    friend class Scheduler;
    struct State
    {
        bool cancelled = false;
        std::shared_ptr<State> parent;
    };
    explicit TaskScope(std::shared_ptr<State> state) : m_state(std::move(state)) {}

    std::shared_ptr<State> m_state;
};

} // namespace lantern
