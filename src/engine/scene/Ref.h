// Ref<T>: a reference to a thing that may go away. It reads as empty once the thing is destroyed.
#pragma once

#include <cstddef>
#include <utility>

namespace lantern {

// Base of things that can be referred to.
class Referable
{
public:
    Referable() = default;
    Referable(const Referable&) = delete;
    Referable& operator=(const Referable&) = delete;

protected:
    ~Referable() { EndReferences(); }

    // All references read as empty from now on.
    void EndReferences()
    {
        if (!m_life)
            return;
        m_life->alive = false;
        Life::Release(std::exchange(m_life, nullptr));
    }

private:
    template <class T>
    friend class Ref;

    struct Life
    {
        bool alive = true;
        unsigned count = 1;
        static void Release(Life* life)
        {
            if (--life->count == 0)
                delete life;
        }
    };
    Life* ShareLife() const
    {
        if (!m_life)
            m_life = new Life;
        ++m_life->count;
        return m_life;
    }

    mutable Life* m_life = nullptr;
};

template <class T>
class Ref
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* thing) : m_thing(thing), m_life(thing ? static_cast<const Referable*>(thing)->ShareLife() : nullptr) {}
    Ref(T& thing) : Ref(&thing) {}
    Ref(const Ref& other) : m_thing(other.m_thing), m_life(other.m_life)
    {
        if (m_life)
            ++m_life->count;
    }
    Ref(Ref&& other) noexcept
        : m_thing(std::exchange(other.m_thing, nullptr)),
          m_life(std::exchange(other.m_life, nullptr))
    {
    }
    Ref& operator=(Ref other) noexcept
    {
        std::swap(m_thing, other.m_thing);
        std::swap(m_life, other.m_life);
        return *this;
    }
    ~Ref()
    {
        if (m_life)
            Referable::Life::Release(m_life);
    }

    T* Get() const { return m_life && m_life->alive ? m_thing : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    bool operator==(const Ref& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }

private:
    T* m_thing = nullptr;
    Referable::Life* m_life = nullptr;
};

} // namespace lantern
