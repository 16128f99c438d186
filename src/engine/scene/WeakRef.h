// WeakRef<T>: a reference to a thing that may go away. It reads as empty once the thing is destroyed.
#pragma once

#include <cstddef>
#include <utility>

namespace lantern {

// Base of things that can be referred to.
class WeakRefTarget
{
public:
    WeakRefTarget() = default;
    WeakRefTarget(const WeakRefTarget&) = delete;
    WeakRefTarget& operator=(const WeakRefTarget&) = delete;

protected:
    ~WeakRefTarget() { InvalidateRefs(); }

    // All references read as empty from now on.
    void InvalidateRefs()
    {
        if (!m_control)
            return;
        m_control->alive = false;
        ControlBlock::Release(std::exchange(m_control, nullptr));
    }

private:
    template <class T>
    friend class WeakRef;

    struct ControlBlock
    {
        bool alive = true;
        unsigned count = 1;
        static void Release(ControlBlock* control)
        {
            if (--control->count == 0)
                delete control;
        }
    };
    ControlBlock* ShareControlBlock() const
    {
        if (!m_control)
            m_control = new ControlBlock;
        ++m_control->count;
        return m_control;
    }

    mutable ControlBlock* m_control = nullptr;
};

template <class T>
class WeakRef
{
public:
    WeakRef() = default;
    WeakRef(std::nullptr_t) {}
    WeakRef(T* thing)
        : m_thing(thing),
          m_control(thing ? static_cast<const WeakRefTarget*>(thing)->ShareControlBlock() : nullptr)
    {
    }
    WeakRef(T& thing) : WeakRef(&thing) {}
    WeakRef(const WeakRef& other) : m_thing(other.m_thing), m_control(other.m_control)
    {
        if (m_control)
            ++m_control->count;
    }
    WeakRef(WeakRef&& other) noexcept
        : m_thing(std::exchange(other.m_thing, nullptr)),
          m_control(std::exchange(other.m_control, nullptr))
    {
    }
    WeakRef& operator=(WeakRef other) noexcept
    {
        std::swap(m_thing, other.m_thing);
        std::swap(m_control, other.m_control);
        return *this;
    }
    ~WeakRef()
    {
        if (m_control)
            WeakRefTarget::ControlBlock::Release(m_control);
    }

    T* Get() const { return m_control && m_control->alive ? m_thing : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    bool operator==(const WeakRef& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }

private:
    T* m_thing = nullptr;
    WeakRefTarget::ControlBlock* m_control = nullptr;
};

} // namespace lantern
