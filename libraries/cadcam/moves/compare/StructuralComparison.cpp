// The comparisons that pair passes, slices, sections, fits and moves by their place in the level above.

#include "cadcam/moves/attributes/AttributeSetComparison.h"
#include "cadcam/moves/cnc/kxMovesCompMethods.h"
#include "cadcam/moves/toolpath/kxSectionFitInfoGetter.h"
#include "cadcam/moves/toolpath/kxToolPath.h"

#include <algorithm>

namespace cadcam
{

namespace
{

/// Whether two lists of pointers are equally long and the test holds for all pairs of their objects.
template <class List, class Test>
bool AllPairs(const List& a, const List& b, const Test& test)
{
    // The sizes come first because this std::equal knows no end of the second list and would read
    // past it if that were shorter.
    return a.size() == b.size() &&
           std::equal(a.begin(), a.end(), b.begin(), [&](const auto& s, const auto& t) { return test(*s, *t); });
}

/// The same for the children of a level.
template <class Level, class Test = std::equal_to<>>
bool AllChildren(const Level& a, const Level& b, const Test& test = {})
{
    // Without a test the children's own operator== decides, so each level's operator== leads down
    // to that of the next.
    return AllPairs(a.GetContainers(), b.GetContainers(), test);
}

// The cast isn't checked: callers must first have found FitKind::Helix for the fit.
const kxTPHelixFit& AsHelix(const kxTPSectionFit& fit)
{
    return static_cast<const kxTPHelixFit&>(fit);
}

bool AreFitsEqual(const kxTPSectionFit& a, const kxTPSectionFit& b)
{
    const FitKind kind = GetFitKind(a);
    // Helix fits are compared by their own operator==, fits of another kind by their moves.
    return kind == GetFitKind(b) && (kind == FitKind::Helix ? AsHelix(a) == AsHelix(b) : a.HasEqualMoves(b));
}

// Goes down the levels by calling itself for the children. The overloads for fits and moves are
// preferred to the template for an equally good match and so end the descent. Only the numbers of
// children, the kinds of fit, the helices and the moves count; attributes, section info, markers
// and reports are left out.
struct EqualWithin
{
    template <class Level>
    bool operator()(const Level& a, const Level& b) const
    {
        return &a == &b || AllChildren(a, b, *this);
    }

    bool operator()(const kxTPSectionFit& a, const kxTPSectionFit& b) const
    {
        const FitKind kind = GetFitKind(a);
        if (kind != GetFitKind(b) || (kind == FitKind::Helix && !AreHelicesEqual(AsHelix(a), AsHelix(b))))
            return false;
        // Helix fits get here too, so besides close helices they need as many moves, each within
        // the tolerances.
        return AllPairs<MoveList>(a, b, *this);
    }

    bool operator()(const kxCNCMove& a, const kxCNCMove& b) const
    {
        return kxMovesCompMethods::ExactCompare(a, b, positionTolerance, orientationTolerance);
    }

    bool AreHelicesEqual(const kxTPHelixFit& a, const kxTPHelixFit& b) const
    {
        if (!a.HasSameParameters(b))
            return false;
        const Helix& other = *b.GetHelix();
        return !a.empty() && a.GetHelix()->IsEqual(other, positionTolerance, orientationTolerance);
    }

    double positionTolerance;
    double orientationTolerance;
};

/// Goes on after a difference, so that all of them are marked.
struct DifferenceMarking
{
    template <class Level>
    bool Compare(const Level& a, const Level& b) const
    {
        // An object shared by both sides can't differ from itself, so nothing beneath it is
        // visited or marked.
        return &a == &b || CompareAll(a.GetContainers(), b.GetContainers());
    }

    bool Compare(const kxTPSectionFit& a, const kxTPSectionFit& b) const
    {
        return &a == &b || CompareAll<MoveList>(a, b);
    }

    template <class Child>
    bool Compare(const misc::kxAutoPointer<Child>& a, const misc::kxAutoPointer<Child>& b) const
    {
        return Compare(*a, *b);
    }

    // Takes the pointer and not the move, because the marker is attached through it. It always
    // belongs to the first toolpath, so the second gets no marks.
    bool Compare(const MovePointer& a, const MovePointer& b) const
    {
        if (equalWithin(*a, *b))
            return true;
        AttachDifferenceMarker(markers, a);
        return false;
    }

    template <class List>
    bool CompareAll(const List& a, const List& b) const
    {
        // Children are paired by their place, which means nothing when their numbers differ. With
        // 3 slices against 4 the result is false, and no move beneath them is marked.
        if (a.size() != b.size())
            return false;
        bool equal = true;
        // Compare must stand before the flag: the other way round, && would skip all children
        // after the first difference and leave them unmarked.
        for (auto s = a.begin(), t = b.begin(); s != a.end(); ++s, ++t)
            equal = Compare(*s, *t) && equal;
        return equal;
    }

    EqualWithin equalWithin;
    // A reference, so the const methods can still add markers to the caller's map.
    MarkerMap& markers;
};

/// Whether the test holds wherever both stand at the same step of their flat sequences, and these end together.
template <class Test>
bool AllSteps(const kxToolPath& a, const kxToolPath& b, const Test& test)
{
    kxToolPath::iterator s = a.begin(), t = b.begin();
    for (; !s.IsAtEnd() && !t.IsAtEnd(); ++s, ++t)
        if (!test(s, t))
            return false;
    return s.IsAtEnd() && t.IsAtEnd();
}

} // namespace

bool kxTPSectionFit::HasEqualMoves(const kxTPSectionFit& other) const
{
    // Takes no tolerances, unlike EqualWithin, so kxMovesCompMethods::Compare alone decides when
    // two moves are equal.
    return this == &other || AllPairs<MoveList>(*this, other, kxMovesCompMethods::Compare);
}

bool kxTPSection::operator==(const kxTPSection& other) const
{
    if (this == &other)
        return true;
    bool equal = GetContainers().size() == other.GetContainers().size();
    // The flag brings the result of the count check along and is read again below. The fits come
    // last, as they lead down to every move.
    AreAttributeSetsEqual(*this, other, equal);
    return equal && GetSectionInfo(*this) == GetSectionInfo(other) && AllChildren(*this, other, AreFitsEqual);
}

bool kxTPSlice::operator==(const kxTPSlice& other) const
{
    return AllChildren(*this, other);
}

bool kxTPPass::operator==(const kxTPPass& other) const
{
    return AllChildren(*this, other);
}

bool kxToolPath::operator==(const kxToolPath& other) const
{
    // The order matters: once the children are equal, both flat sequences can be walked in step to
    // compare what hangs on the moves.
    return this == &other || (AllChildren(*this, other) && AreMarkersEqual(other) && AreMoveReportsEqual(other));
}

bool kxToolPath::AreMarkersEqual(const kxToolPath& other) const
{
    const auto sameMarkers = [&](const iterator& s, const iterator& t)
    {
        const bool isMarked = HasMarkers(s);
        return isMarked == other.HasMarkers(t) &&
               (!isMarked || AllPairs(GetMarkers(s), other.GetMarkers(t), std::equal_to<>()));
    };
    // Equal sizes alone don't suffice, as the markers may sit on other moves. The walk checks
    // that, and is spared when neither toolpath has any.
    return m_markers.size() == other.m_markers.size() && (m_markers.empty() || AllSteps(*this, other, sameMarkers));
}

bool kxToolPath::AreMoveReportsEqual(const kxToolPath& other) const
{
    const auto sameReport = [&](const iterator& s, const iterator& t)
    {
        const bool isReported = m_reports.HasReport(s);
        return isReported == other.m_reports.HasReport(t) &&
               (!isReported || m_reports.GetReport(s) == other.m_reports.GetReport(t));
    };
    // The number of moves is compared even without reports, since the walk that would notice a
    // different length is then left out.
    return GetNumberOfMoves() == other.GetNumberOfMoves() &&
           m_reports.GetNumberOfReports() == other.m_reports.GetNumberOfReports() &&
           (m_reports.IsEmpty() || AllSteps(*this, other, sameReport));
}

bool kxToolPath::IsEqualWithin(const kxToolPath& other, double positionTolerance, double orientationTolerance) const
{
    return EqualWithin{positionTolerance, orientationTolerance}(*this, other);
}

bool kxToolPath::CompareAndMarkDifferences(const kxToolPath& other, double positionTolerance,
                                           double orientationTolerance)
{
    // The marks go into this toolpath's own map. The result is false also where differing counts
    // kept moves from being marked.
    return DifferenceMarking{{positionTolerance, orientationTolerance}, m_markers}.Compare(*this, other);
}

} // namespace cadcam
