#pragma once

#include "misc/memory/AtomicOperations.h"

#include <cstddef>
#include <type_traits>
#include <utility>

namespace misc
{

[[noreturn]] void ThrowNullPointerAccess();

/// What all pointers to one object share. Count and owner flag change only under the lock.
struct kxPointerCountBlock
{
    std::uint32_t count = 1;
    bool owner = true;
    std::atomic<std::uint32_t> lock = 0;

    void Acquire() noexcept
    {
        if (lock.exchange(1, std::memory_order_acquire) != 0)
            AcquireLater();
    }
    void Release() noexcept { lock.store(0, std::memory_order_release); }

    void AddReference() noexcept
    {
        Acquire();
        ++count;
        Release();
    }

private:
    void AcquireLater() noexcept;
};

/// The counted owning pointer. Pointers to one object may be copied and released on several
/// threads at once; a single pointer value, and the object itself, belong to one thread at a time.
/// An object that is released through a pointer to its base needs a virtual destructor.
template <class T>
class kxAutoPointer
{
public:
    kxAutoPointer() noexcept = default;
    kxAutoPointer(std::nullptr_t) noexcept {}
    /// Takes the object over, also when this constructor fails.
    explicit kxAutoPointer(T* object) : m_object(object)
    {
        if (!object)
            return;
        try
        {
            m_block = new kxPointerCountBlock;
        }
        catch (...)
        {
            delete object;
            throw;
        }
    }

    kxAutoPointer(const kxAutoPointer& other) noexcept : m_block(other.m_block), m_object(other.m_object)
    {
        if (m_block)
            m_block->AddReference();
    }
    kxAutoPointer(kxAutoPointer&& other) noexcept
        : m_block(std::exchange(other.m_block, nullptr)), m_object(std::exchange(other.m_object, nullptr))
    {
    }
    template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    kxAutoPointer(const kxAutoPointer<U>& other) noexcept : m_block(other.m_block), m_object(other.m_object)
    {
        if (m_block)
            m_block->AddReference();
    }
    template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    kxAutoPointer(kxAutoPointer<U>&& other) noexcept
        : m_block(std::exchange(other.m_block, nullptr)), m_object(std::exchange(other.m_object, nullptr))
    {
    }

    /// The new object is taken before the old one goes, because the old one may own the source.
    kxAutoPointer& operator=(kxAutoPointer other) noexcept
    {
        Swap(other);
        return *this;
    }

    ~kxAutoPointer()
    {
        if (m_block)
            ReleaseReference();
    }

    T* operator->() const { return CheckedObject(); }
    T& operator*() const { return *CheckedObject(); }
    /// Null for an empty pointer.
    T* Get() const noexcept { return m_object; }
    explicit operator bool() const noexcept { return m_object != nullptr; }

    /// The number of pointers that share the object; 0 when empty.
    std::uint32_t GetUseCount() const noexcept
    {
        if (!m_block)
            return 0;
        m_block->Acquire();
        const std::uint32_t count = m_block->count;
        m_block->Release();
        return count;
    }

    void Swap(kxAutoPointer& other) noexcept
    {
        std::swap(m_block, other.m_block);
        std::swap(m_object, other.m_object);
    }

    /// From now on the caller deletes the object; no pointer that shares it does.
    T* ReleaseOwnership()
    {
        T* const object = CheckedObject();
        m_block->Acquire();
        m_block->owner = false;
        m_block->Release();
        return object;
    }

    /// Holds what the source's Clone returned.
    template <class U>
    void AssignClone(const U& source)
    {
        *this = kxAutoPointer(source.Clone());
    }

private:
    template <class U>
    friend class kxAutoPointer;

    T* CheckedObject() const
    {
        if (!m_object)
            ThrowNullPointerAccess();
        return m_object;
    }

    void ReleaseReference() noexcept
    {
        m_block->Acquire();
        const bool last = --m_block->count == 0;
        const bool owner = m_block->owner;
        m_block->Release();
        if (!last)
            return;
        delete m_block;
        if (owner)
            delete m_object;
    }

    kxPointerCountBlock* m_block = nullptr;
    T* m_object = nullptr;
};

template <class T, class U>
bool operator==(const kxAutoPointer<T>& left, const kxAutoPointer<U>& right) noexcept
{
    return left.Get() == right.Get();
}

} // namespace misc
