#pragma once

#include "cadcam/moves/toolpath/kxMovesAccessor.h"

namespace cadcam
{

class kxTPHelixFit;
class kxTPPolyLineFit;
class kxTPSectionFit;

class kxTPSFitVisitor
{
public:
    virtual ~kxTPSFitVisitor() = default;

    virtual void Visit(const kxTPHelixFit& fit) = 0;
    virtual void Visit(const kxTPPolyLineFit& fit) = 0;
    /// For a fit of a class of its own.
    virtual void Visit(const kxTPSectionFit&) { throw kxcadcamException(kxcadcamException::unknownSectionType); }
};

/// A run of moves in a section that follow one kind of curve.
class kxTPSectionFit : public kxMovesAccessor<MoveList>
{
public:
    virtual void AcceptVisitor(kxTPSFitVisitor& visitor) const = 0;

    void EnsureContainerForInsert() override {}
    /// Returns the position behind them.
    virtual iterator EraseMoves(iterator first, iterator last) { return erase(first, last); }

    /// As many, and pair by pair equal by kxMovesCompMethods::Compare.
    bool HasEqualMoves(const kxTPSectionFit& other) const;

protected:
    /// Replaces the moves by copies of the source's.
    void CopyMoves(const kxTPSectionFit& source);
};

/// Moves joined by straight lines.
class kxTPPolyLineFit : public kxTPSectionFit
{
public:
    void AcceptVisitor(kxTPSFitVisitor& visitor) const override { visitor.Visit(*this); }

    /// Replaces the moves by copies of those of any fit.
    void DeepCopy(const kxTPSectionFit& source) { CopyMoves(source); }
};

} // namespace cadcam
