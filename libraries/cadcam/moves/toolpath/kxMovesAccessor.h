#pragma once

#include "cadcam/moves/cnc/kxCNCMove.h"
#include "cadcam/moves/toolpath/kxCollectionOfContainers.h"

namespace cadcam
{

/// How moves are added to any level of a toolpath. Containers share their moves, they never copy one.
template <class Collection>
class kxMovesAccessor : public Collection
{
public:
    using typename Collection::iterator;

    /// Creates the levels below that are missing.
    iterator Insert(iterator position, const MovePointer& move) override
    {
        EnsureContainerForInsert();
        return Collection::Insert(position, move);
    }
    virtual void AddMoveAtEnd(const MovePointer& move) { Insert(this->end(), move); }
    virtual void AddMoveAtBeginning(const MovePointer& move) { this->AddAtBeginning(move); }

    /// Runs before every insertion and appends the container that it may need.
    virtual void EnsureContainerForInsert() = 0;

    std::size_t GetNumberOfMoves() const
    {
        std::size_t count = 0;
        for (const auto& container : this->GetContainers())
            count += container->GetNumberOfMoves();
        return count;
    }
};

/// The lowest level, which holds the moves itself.
template <>
class kxMovesAccessor<MoveList> : public MoveList
{
public:
    virtual ~kxMovesAccessor() = default;

    iterator Insert(const_iterator position, const MovePointer& move)
    {
        EnsureContainerForInsert();
        return insert(position, move);
    }
    virtual void AddMoveAtEnd(const MovePointer& move) { push_back(move); }
    virtual void AddMoveAtBeginning(const MovePointer& move) { push_front(move); }
    virtual void EnsureContainerForInsert() = 0;

    std::size_t GetNumberOfMoves() const { return size(); }
};

/// The base of the level above this one.
template <class Level>
using MoveCollection = kxMovesAccessor<misc::kxCollectionOfContainers<std::list<misc::kxAutoPointer<Level>>>>;

} // namespace cadcam
