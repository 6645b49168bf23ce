#pragma once

#include "misc/errors/kxmiscException.h"

#include <cstddef>
#include <iterator>
#include <type_traits>

namespace misc
{

/// A list of shared containers, which may be such collections again, walked as the one flat sequence
/// of the elements at the bottom. Any container may be empty. Copies share the containers.
template <class List>
class kxCollectionOfContainers
{
public:
    using Container = std::remove_pointer_t<decltype(std::declval<typename List::value_type>().Get())>;
    using value_type = typename Container::value_type;

    /// Stands at an element or at the end, never in an empty container. It stays valid while other
    /// elements come and go. Leaving the sequence at either end throws kxException.
    class iterator
    {
    public:
        using iterator_category = std::bidirectional_iterator_tag;
        using value_type = typename Container::value_type;
        using difference_type = std::ptrdiff_t;
        using pointer = const value_type*;
        using reference = const value_type&;
        using Inner = typename Container::iterator;

        iterator() = default;

        bool operator==(const iterator&) const = default;
        reference operator*() const { return *GetInner(); }
        pointer operator->() const { return &**this; }

        iterator& operator++()
        {
            CheckInside();
            ++m_inner;
            SkipExhaustedContainers();
            return *this;
        }
        iterator& operator--()
        {
            if (!Retreat())
                ThrowOutside();
            return *this;
        }
        iterator operator++(int)
        {
            const iterator before = *this;
            ++*this;
            return before;
        }
        iterator operator--(int)
        {
            const iterator before = *this;
            --*this;
            return before;
        }

        /// The container one level down that holds the element, and the position in it.
        Container& GetContainer() const
        {
            CheckInside();
            return **m_outer;
        }
        const Inner& GetInner() const
        {
            CheckInside();
            return m_inner;
        }

        bool IsAtEnd() const { return m_outer == m_list->end(); }

        /// Steps back, unless it stands at the first element.
        bool Retreat()
        {
            Outer outer = m_outer;
            Inner inner = m_inner;
            while (outer == m_list->end() || !RetreatIn(**outer, inner))
            {
                if (outer == m_list->begin())
                    return false;
                inner = (*--outer)->end();
            }
            m_outer = outer;
            m_inner = inner;
            return true;
        }

    private:
        friend kxCollectionOfContainers;
        using Outer = typename List::const_iterator;

        static constexpr bool isNested = requires(Inner inner) { inner.Retreat(); };

        iterator(const List& list, Outer outer, const Inner& inner) : m_list(&list), m_outer(outer), m_inner(inner) {}

        static bool IsExhausted(Container& container, const Inner& inner)
        {
            if constexpr (isNested)
                return inner.IsAtEnd();
            else
                return inner == container.end();
        }

        static bool RetreatIn(Container& container, Inner& inner)
        {
            if constexpr (isNested)
                return inner.Retreat();
            else
            {
                if (inner == container.begin())
                    return false;
                --inner;
                return true;
            }
        }

        void SkipExhaustedContainers()
        {
            while (!IsAtEnd() && IsExhausted(**m_outer, m_inner))
                m_inner = ++m_outer == m_list->end() ? Inner() : (*m_outer)->begin();
        }

        void CheckInside() const
        {
            if (IsAtEnd())
                ThrowOutside();
        }
        [[noreturn]] static void ThrowOutside() { throw kxException(0, L"The position lies outside the collection"); }

        const List* m_list = nullptr;
        Outer m_outer{};
        Inner m_inner{}; ///< a fresh one at the end, so that all ends are equal
    };

    virtual ~kxCollectionOfContainers() = default;

    iterator begin() const
    {
        if (m_containers.empty())
            return end();
        iterator first(m_containers, m_containers.begin(), m_containers.front()->begin());
        first.SkipExhaustedContainers();
        return first;
    }
    iterator end() const { return iterator(m_containers, m_containers.end(), {}); }

    /// Directly before the element there, into its container; at the end into the last container.
    /// kxmiscException 5503 when there is no container.
    virtual iterator Insert(iterator position, const value_type& element)
    {
        constexpr std::uint32_t noContainer = 5503;
        if (m_containers.empty())
            throw kxmiscException(noContainer);
        if (position.IsAtEnd())
            position = iterator(m_containers, std::prev(m_containers.end()), m_containers.back()->end());
        position.m_inner = position.GetContainer().Insert(position.m_inner, element);
        return position;
    }
    virtual void AddAtBeginning(const value_type& element) { Insert(begin(), element); }

    /// May be changed directly.
    List& GetContainers() { return m_containers; }
    const List& GetContainers() const { return m_containers; }

private:
    List m_containers;
};

} // namespace misc
