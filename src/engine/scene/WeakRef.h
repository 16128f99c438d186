// WeakRef<T>: a weak reference. It reads as empty once its target is destroyed.
#pragma once

#include <cstddef>
#include <utility>

namespace lantern {

// Base of types that can be the target.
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
    WeakRef(T* target)
        : m_target(target),
          m_control(target ? static_cast<const WeakRefTarget*>(target)->ShareControlBlock() : nullptr)
    {
    }
    WeakRef(T& target) : WeakRef(&target) {}
    WeakRef(const WeakRef& other) : m_target(other.m_target), m_control(other.m_control)
    {
        if (m_control)
            ++m_control->count;
    }
    WeakRef(WeakRef&& other) noexcept
        : m_target(std::exchange(other.m_target, nullptr)),
          m_control(std::exchange(other.m_control, nullptr))
    {
    }
    WeakRef& operator=(WeakRef other) noexcept
    {
        std::swap(m_target, other.m_target);
        std::swap(m_control, other.m_control);
        return *this;
    }
    ~WeakRef()
    {
        if (m_control)
            WeakRefTarget::ControlBlock::Release(m_control);
    }

    T* Get() const { return m_control && m_control->alive ? m_target : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    bool operator==(const WeakRef& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }

private:
    T* m_target = nullptr;
    WeakRefTarget::ControlBlock* m_control = nullptr;
};

} // namespace lantern
