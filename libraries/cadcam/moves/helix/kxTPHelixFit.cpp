/*
 * Keeps moves together with the helix they follow and the limits within which they do. A new move
 * is checked by HelixFitMoveChecker and must go between two existing ones, because the last move
 * marks the helix's end and the start move its beginning. AddMoveAtEnd and AddMoveAtBeginning only
 * choose the position and leave the refusals to InsertMove. The helix and the start move can be
 * shared with other fits, so changes replace them by new objects.
 */
#include "cadcam/moves/helix/kxTPHelixFit.h"

#include "cadcam/moves/cnc/MoveTolerance.h"
#include "cadcam/moves/cnc/kxCNCMoveScaleVisitor.h"
#include "cadcam/moves/cnc/kxMoveDeepCopy.h"
#include "cadcam/moves/helix/HelixFitMoveChecker.h"

namespace cadcam
{

using misc::kxAutoPointer;

namespace
{

constexpr const wchar_t* noMoves = L"Invalid helix fit parameters, empty list of points is not allowed";

[[noreturn]] void Refuse(const misc::kxstring& function, const wchar_t* reason)
{
    throw misc::kxException(0, L"cadcam::kxTPHelixFit::" + function + L": " + reason);
}

} // namespace

kxTPHelixFit::kxTPHelixFit(const MovePointer& startMove, const kxAutoPointer<Helix>& helix, double tolerance,
                           double maximumAngle, const_iterator first, const_iterator last)
    : m_startMove(CopyMove(startMove)), m_helix(helix), m_tolerance(tolerance), m_maximumAngle(maximumAngle)
{
    if (first == last)
        Refuse(L"kxTPHelixFit", noMoves);
    assign(first, last);
}

// The helix is fitted after the delegated constructor has taken the moves, since it ends at the
// last one. That constructor also refuses an empty range, so back() exists.
kxTPHelixFit::kxTPHelixFit(const MovePointer& startMove, const kxCNCMove::Vector& axis, double bulge, double tolerance,
                           double maximumAngle, const_iterator first, const_iterator last)
    : kxTPHelixFit(startMove, nullptr, tolerance, maximumAngle, first, last)
{
    m_helix = kxAutoPointer<Helix>(new Helix(FitHelix(startMove->GetPosition(), back()->GetPosition(), axis, bulge)));
}

void kxTPHelixFit::DeepCopy(const kxTPHelixFit& source)
{
    // The start move and the helix are copied into locals first, so a failure there leaves this
    // fit unchanged.
    const MovePointer startMove = CopyMove(source.m_startMove);
    const kxAutoPointer<Helix> helix(new Helix(*source.m_helix));
    CopyMoves(source);
    m_startMove = startMove;
    m_helix = helix;
    m_tolerance = source.m_tolerance;
    m_maximumAngle = source.m_maximumAngle;
}

bool kxTPHelixFit::HasSameParameters(const kxTPHelixFit& other) const
{
    return ValuesAgree(m_tolerance, other.m_tolerance) && ValuesAgree(m_maximumAngle, other.m_maximumAngle) &&
           *m_startMove == *other.m_startMove;
}

bool kxTPHelixFit::operator==(const kxTPHelixFit& other) const
{
    // The comparison with itself comes first and so doesn't reach GetHelix, which throws when
    // there are no moves.
    return this == &other || (HasSameParameters(other) && *m_helix == *other.GetHelix() && HasEqualMoves(other));
}

const kxAutoPointer<Helix>& kxTPHelixFit::GetHelix() const
{
    if (empty())
        Refuse(L"GetHelix", noMoves);
    return m_helix;
}

kxTPHelixFit::iterator kxTPHelixFit::InsertMove(iterator position, const MovePointer& move)
{
    // An empty fit is refused here too, as its begin equals its end. Behind both checks the
    // position has a move on either side, which the checker needs.
    if (position == begin())
        Refuse(L"InsertMove", L"Moves can not be inserted before the first move of the helix");
    if (position == end())
        Refuse(L"InsertMove", L"Moves can not be inserted after the last move of the helix");
    const HelixFitMoveChecker checker(*m_helix, m_startMove, back(), m_tolerance, m_maximumAngle);
    if (!checker.CheckInsertion(move, *std::prev(position), *position))
        Refuse(L"InsertMove", L"Move insertion does not approximate anymore to the helix parameters");
    return Insert(position, move);
}

void kxTPHelixFit::AddMoveAtEnd(const MovePointer& move)
{
    // The end of an empty list has no predecessor, so begin is passed and refused. With a single
    // move the position is also begin, so at least two moves are needed.
    InsertMove(empty() ? begin() : std::prev(end()), move);
}

void kxTPHelixFit::AddMoveAtBeginning(const MovePointer& move)
{
    // With a single move the next position is the end, which InsertMove refuses.
    InsertMove(empty() ? begin() : std::next(begin()), move);
}

void kxTPHelixFit::ScaleHelix(double factor)
{
    // Copies of the fit share the start move and the helix, so both are replaced.
    const MovePointer startMove = CopyMove(m_startMove);
    kxCNCMoveScaleVisitor scale(factor);
    startMove->AcceptVisitor(scale);

    // Scales about the origin of coordinates: the origin of the frame moves, while its axes are
    // directions and stay. The sweep and the maximum angle stay too. With a factor of 2, radius 5
    // becomes 10 and a rise of 3 per radian becomes 6.
    HelixFrame frame = HelixFrame::Of(*m_helix);
    frame.origin *= factor;
    geoDef::kxTHelixBase<double> base = m_helix->GetBaseGeometry();
    base.SetRadius(base.GetRadius() * factor);
    base.SetHeightPerRadian(base.GetHeightPerRadian() * factor);

    // Assigned only after all the new parts are made, so an exception before that leaves the fit
    // as it was.
    m_helix = kxAutoPointer<Helix>(new Helix(frame.MakeHelix(base)));
    m_startMove = startMove;
    m_tolerance *= factor;
}

} // namespace cadcam
