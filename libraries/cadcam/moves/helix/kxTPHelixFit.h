#pragma once

#include "cadcam/moves/helix/HelixFrame.h"
#include "cadcam/moves/toolpath/kxTPSectionFit.h"

namespace cadcam
{

/// Moves that follow a helix within a tolerance and a maximum angle, in degrees, between tool axes.
/// The helix begins at the start move, which isn't one of them, and ends at the last move.
///
/// The fit's own ways of adding a move check it and keep the first and the last move in place; moves
/// inserted through a section aren't checked. Refusals are misc::kxException and change nothing.
class kxTPHelixFit : public kxTPSectionFit
{
public:
    /// Copies the start move; shares the helix and the moves, of which there must be some.
    kxTPHelixFit(const MovePointer& startMove, const misc::kxAutoPointer<Helix>& helix, double tolerance,
                 double maximumAngle, const_iterator first, const_iterator last);
    /// With the helix that FitHelix gives.
    kxTPHelixFit(const MovePointer& startMove, const kxCNCMove::Vector& axis, double bulge, double tolerance,
                 double maximumAngle, const_iterator first, const_iterator last);

    void AcceptVisitor(kxTPSFitVisitor& visitor) const override { visitor.Visit(*this); }

    /// Becomes a copy that shares nothing with the source.
    void DeepCopy(const kxTPHelixFit& source);

    bool operator==(const kxTPHelixFit& other) const;
    /// Same tolerances, and start moves that are equal in what all moves have.
    bool HasSameParameters(const kxTPHelixFit& other) const;

    /// Throws when all moves were erased.
    const misc::kxAutoPointer<Helix>& GetHelix() const;
    const MovePointer& GetStartMove() const { return m_startMove; }
    double GetTolerance() const { return m_tolerance; }
    double GetMaximumAngle() const { return m_maximumAngle; }

    /// Between two moves, if it and the middles of the ways to both lie on the helix.
    iterator InsertMove(iterator position, const MovePointer& move);
    /// Before the last move.
    void AddMoveAtEnd(const MovePointer& move) override;
    /// Behind the first move.
    void AddMoveAtBeginning(const MovePointer& move) override;

    /// Multiplies the lengths of all but the moves by the factor.
    void ScaleHelix(double factor);

private:
    MovePointer m_startMove;
    misc::kxAutoPointer<Helix> m_helix;
    double m_tolerance;
    double m_maximumAngle;
};

} // namespace cadcam
