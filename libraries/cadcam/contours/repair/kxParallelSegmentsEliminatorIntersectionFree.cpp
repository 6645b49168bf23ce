/*
 * Simplifies contours and takes the simplification back wherever it would make stretches meet.
 * Each contour is eliminated as a copy, and Divide cuts the old and the new form into matching
 * parts at points where elements of both end, so that either form of a part fits its neighbours.
 * IntersectionRemover then works on the parts of all contours together and switches some back.
 * Last, the current forms are strung together and swapped into the caller's list, so an exception
 * before that leaves it unchanged.
 */
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"

#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"

#include <algorithm>

namespace cadcam
{

namespace
{

/// A stretch of a contour, as it was and as elimination has made it.
template <class T>
struct SubContourInfo
{
    // Chooses the current form. Both forms stay stored, so going back means clearing this flag and
    // needs no new geometry.
    bool isEliminated;
    kx2dContour<T> sourcePart;
    kx2dContour<T> eliminatedPart; ///< empty where nothing has changed

    const kx2dContour<T>& GetCurrent() const { return isEliminated ? eliminatedPart : sourcePart; }
};
template <class T>
using SubContours = std::vector<SubContourInfo<T>>;

template <class T>
using Elements = std::vector<misc::kxAutoPointer<kx2dGeometry<T>>>;

template <class T>
Elements<T> GetElements(const kx2dContour<T>& contour)
{
    return {contour.GetElements().begin(), contour.GetElements().end()};
}

/// What becomes of a closed contour that is narrower than the tolerance.
template <class T>
bool IsWayThereAndBack(const kx2dContour<T>& contour)
{
    const auto& elements = contour.GetElements();
    return elements.size() == 2 && contour.GetStartPoint() == contour.GetEndPoint() &&
           kxGeometryUtils::Is2dLine(*elements.front()) && kxGeometryUtils::Is2dLine(*elements.back());
}

/// Lets both lists of a closed contour begin in the same point.
template <class T>
void AlignStarts(Elements<T>& source, Elements<T>& eliminated)
{
    // Dropping the start A leaves the source A-B, B-C, C-D, D-A against B-C, C-D, D-B. Both have
    // an element from B, so the source turns to B-C, C-D, D-A, A-B, and its last two now face D-B.
    // A simplified element that starts inside a flat arc has no partner and is passed over.
    for (auto first = eliminated.begin(); first != eliminated.end(); ++first)
    {
        const auto same =
            std::find_if(source.begin(), source.end(),
                         [&](const auto& element) { return element->GetStartPoint() == (*first)->GetStartPoint(); });
        if (same == source.end())
            continue;
        std::rotate(source.begin(), same, source.end());
        std::rotate(eliminated.begin(), first, eliminated.end());
        return;
    }
}

/// Divides a contour where elements of both forms end.
template <class T>
SubContours<T> Divide(const Elements<T>& source, const Elements<T>& eliminated)
{
    // Source elements a b c d e against a X d e, where X replaces b and c, give three parts: a,
    // then b c with X, then d e. Unchanged neighbours share a part, while a changed element opens
    // its own, so that it can go back alone.
    SubContours<T> parts;
    auto next = source.begin();
    // A simplified line may end inside a flat arc. Then the part goes on.
    bool isOpen = false;
    for (std::size_t i = 0; i < eliminated.size(); ++i)
    {
        const kx2dGeometry<T>& element = *eliminated[i];
        const bool isLast = i + 1 == eliminated.size();
        // Both lists must reach their last element together, or the remaining elements of one
        // would have no counterpart.
        const bool isSame =
            !isOpen && isLast == (next + 1 == source.end()) && kxIsEqual::IsEqual<T>(**next, element, false);
        if (!isOpen && (parts.empty() || !isSame || parts.back().isEliminated))
            parts.push_back({!isSame, {}, {}});
        if (!isSame)
            parts.back().eliminatedPart.AddGeometry(eliminated[i]);

        const auto last = source.end() - 1;
        // The last source element is left out of the search, so finding it means that nothing
        // matched. It stays in reserve for the last simplified element, which takes all that
        // remains.
        const auto joint = isLast ? last
                                  : std::find_if(next, last,
                                                 [&](const auto& candidate)
                                                 { return candidate->GetEndPoint() == element.GetEndPoint(); });
        // Without a match no source element is used up yet, and the following simplified elements
        // join this part until one ends at a shared point.
        isOpen = !isLast && joint == last;
        for (; !isOpen && next <= joint; ++next)
            parts.back().sourcePart.AddGeometry(*next);
    }
    return parts;
}

/// Puts parts back into their old form until none of the new ones meets another part.
template <class T>
class IntersectionRemover
{
public:
    explicit IntersectionRemover(std::vector<SubContours<T>>& contours) : m_contours(contours)
    {
        // The places are collected once, so the contours must already be divided, and their parts
        // must not change in number afterwards.
        for (std::size_t i = 0; i < contours.size(); ++i)
            for (std::size_t k = 0; k < contours[i].size(); ++k)
                m_places.push_back({i, k});
    }

    void Run()
    {
        for (const Place& place : m_places)
            if (At(place).isEliminated)
                RevertIntersectingEliminations(place);
    }

private:
    struct Place
    {
        std::size_t contour;
        std::size_t part;
        bool operator==(const Place&) const = default;
    };

    SubContourInfo<T>& At(const Place& place) const { return m_contours[place.contour][place.part]; }

    /// A part that goes back may meet others in its old form, which then go back as well.
    void RevertIntersectingEliminations(const Place& first)
    {
        std::vector<Place> changed{first};
        while (!changed.empty())
        {
            const Place place = changed.back();
            // Two parts that are both in their old form aren't compared, so stretches that met in
            // the source don't count.
            const auto other = std::find_if(m_places.begin(), m_places.end(),
                                            [&](const Place& candidate)
                                            {
                                                return !(candidate == place) &&
                                                       (At(place).isEliminated || At(candidate).isEliminated) &&
                                                       DoSubContoursIntersect(place, candidate);
                                            });
            // Each step either takes a place off the stack or clears a flag that is not set again,
            // so the loop ends. A place whose own flag was just cleared stays on the stack, to be
            // tested in its old form.
            if (other == m_places.end())
                changed.pop_back();
            else if (At(place).isEliminated)
                At(place).isEliminated = false;
            else
            {
                At(*other).isEliminated = false;
                changed.push_back(*other);
            }
        }
    }

    /// Parts that follow each other share a point, so they are tested as one contour.
    bool DoSubContoursIntersect(const Place& a, const Place& b) const
    {
        const SubContours<T>& parts = m_contours[a.contour];
        const auto [first, second] = std::minmax(a.part, b.part);
        if (a.contour == b.contour && second - first == 1)
            return IsJoinedIntersecting(parts[first], parts[second]);
        // In a closed contour of five parts, 4 and 0 are joined in this order, while 0 and 2 are
        // tested as separate contours.
        const bool isAcrossStart =
            a.contour == b.contour && first == 0 && second + 1 == parts.size() &&
            parts.back().GetCurrent().GetEndPoint() == parts.front().GetCurrent().GetStartPoint();
        return isAcrossStart ? IsJoinedIntersecting(parts[second], parts[first])
                             : kxIsIntersect::CheckContours(At(a).GetCurrent(), At(b).GetCurrent());
    }

    static bool IsJoinedIntersecting(const SubContourInfo<T>& first, const SubContourInfo<T>& second)
    {
        kx2dContour<T> joined;
        joined.AppendContour(first.GetCurrent());
        joined.AppendContour(second.GetCurrent());
        return kx2dSelfIntersectionChecker::IsContourSelfIntersecting(joined);
    }

    std::vector<SubContours<T>>& m_contours;
    std::vector<Place> m_places;
};

} // namespace

template <class T>
void kxParallelSegmentsEliminator::EliminateIntersectionFree(std::vector<kx2dContour<T>>& contours, T tolerance,
                                                             bool keepStartPoint)
{
    std::vector<SubContours<T>> parts;
    for (const kx2dContour<T>& contour : contours)
    {
        kx2dContour<T> simplified;
        simplified = contour;
        Eliminate(simplified, tolerance, keepStartPoint);
        // Such a result would lie on itself, so the source stands in for it, and Divide finds
        // nothing changed.
        if (IsWayThereAndBack(simplified))
            simplified = contour;
        Elements<T> source = GetElements(contour), eliminated = GetElements(simplified);
        // Elimination may have moved the start of a closed contour, and Divide, which compares
        // both lists from the front, would then mismatch them.
        if (!keepStartPoint && !source.empty() && contour.IsClosed())
            AlignStarts(source, eliminated);
        parts.push_back(Divide(source, eliminated));
    }
    // All contours have to be divided by now, since a part may meet one of another contour.
    IntersectionRemover<T>(parts).Run();

    // One result for each contour, in the same order; an empty contour has no parts and stays
    // empty.
    std::vector<kx2dContour<T>> result(contours.size());
    for (std::size_t i = 0; i < parts.size(); ++i)
        for (const SubContourInfo<T>& part : parts[i])
            result[i].AppendContour(part.GetCurrent());
    contours.swap(result);
}

template void kxParallelSegmentsEliminator::EliminateIntersectionFree(std::vector<kx2dContour<float>>&, float, bool);
template void kxParallelSegmentsEliminator::EliminateIntersectionFree(std::vector<kx2dContour<double>>&, double, bool);

} // namespace cadcam
