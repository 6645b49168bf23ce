#pragma once

#include "misc/errors/kxException.h"
#include "misc/memory/kxMemoryPoolManager.h"

#include <algorithm>
#include <iterator>
#include <new>
#include <utility>

namespace misc
{

/// Names the list as it is written here, for a specialisation that adds to it.
struct PlainPoolList;

/// A doubly linked list for long sequences of small elements, whose nodes come from the pool of
/// the thread that made the list.
template <class T, class Variant = void>
class kxMemoryPoolList
{
    struct Node
    {
        Node* next;
        Node* previous;
        T element;
    };
    static_assert(alignof(Node) == alignof(Node*));

public:
    class const_iterator
    {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using pointer = const T*;
        using reference = const T&;

        const_iterator() = default;

        const T& operator*() const { return m_node->element; }
        const T* operator->() const { return &m_node->element; }
        bool operator==(const const_iterator&) const = default;

        /// Throws kxException at the end of the list.
        const_iterator& operator++()
        {
            if (!m_node)
                throw kxException(0, L"kxMemoryPoolList::const_iterator will run out of scope (operator ++)");
            m_node = m_node->next;
            return *this;
        }
        const_iterator operator++(int)
        {
            const const_iterator before = *this;
            ++*this;
            return before;
        }

    private:
        friend class kxMemoryPoolList;
        explicit const_iterator(Node* node) : m_node(node) {}

        Node* m_node = nullptr;
    };

    kxMemoryPoolList() : m_pool(kxMemoryPoolManager::GetThreadPool(sizeof(Node))) {}
    kxMemoryPoolList(const kxMemoryPoolList& other) : kxMemoryPoolList() { *this = other; }
    kxMemoryPoolList& operator=(const kxMemoryPoolList& other)
    {
        if (this == &other)
            return *this;
        kxMemoryPoolList copy(m_pool);
        for (const T& element : other)
            copy.push_back(element);
        std::swap(m_head, copy.m_head);
        std::swap(m_tail, copy.m_tail);
        std::swap(m_count, copy.m_count);
        return *this;
    }
    ~kxMemoryPoolList() { clear(); }

    bool operator==(const kxMemoryPoolList& other) const
    {
        return m_count == other.m_count && std::equal(begin(), end(), other.begin());
    }

    const_iterator begin() const { return const_iterator(m_head); }
    const_iterator end() const { return const_iterator(); }
    std::size_t size() const { return m_count; }
    bool empty() const { return m_count == 0; }

    void push_back(const T& element) { emplace(end(), element); }
    const_iterator insert(const_iterator position, const T& element) { return emplace(position, element); }

    /// Makes the element in front of the position.
    template <class... Arguments>
    const_iterator emplace(const_iterator position, Arguments&&... arguments)
    {
        if (position.m_node && m_count == 0)
            throw kxException(0, L"Invalide iterator!");
        Node* const next = position.m_node;
        Node* const previous = next ? next->previous : m_tail;
        void* const memory = m_pool->Alloc(sizeof(Node));
        Node* node;
        try
        {
            node = new (memory) Node{next, previous, T(std::forward<Arguments>(arguments)...)};
        }
        catch (...)
        {
            m_pool->Free(memory);
            throw;
        }
        LinkFrom(previous) = node;
        LinkTo(next) = node;
        ++m_count;
        return const_iterator(node);
    }

    /// Returns the position behind. Throws kxException at the end of the list.
    const_iterator erase(const_iterator position)
    {
        Node* const node = position.m_node;
        ++position;
        LinkFrom(node->previous) = node->next;
        LinkTo(node->next) = node->previous;
        --m_count;
        Destroy(node);
        return position;
    }

    void clear()
    {
        while (m_head)
            Destroy(std::exchange(m_head, m_head->next));
        m_tail = nullptr;
        m_count = 0;
    }

private:
    explicit kxMemoryPoolList(const kxAutoPointer<kxMemoryPool>& pool) : m_pool(pool) {}

    /// The pointer to what follows a node, or to the first one.
    Node*& LinkFrom(Node* node) { return node ? node->next : m_head; }
    /// The pointer to what precedes a node, or to the last one.
    Node*& LinkTo(Node* node) { return node ? node->previous : m_tail; }

    void Destroy(Node* node)
    {
        node->~Node();
        m_pool->Free(node);
    }

    kxAutoPointer<kxMemoryPool> m_pool;
    Node* m_head = nullptr;
    Node* m_tail = nullptr;
    std::size_t m_count = 0;
};

} // namespace misc
