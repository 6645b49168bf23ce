#include "cadcam/offset/SharpCornerOffset.h"

#include "cadcam/arcs/kx2dArcMerger.h"
#include "cadcam/arcs/kx2dArcsEliminator.h"
#include "cadcam/contours/ElementBuilding.h"
#include "cadcam/contours/kx2dFilletRemoval.h"
#include "cadcam/geometry/kxArcOrLineVisitors.h"
#include "cadcam/intersect/kxIsIntersect.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

[[noreturn]] void ThrowIn(const wchar_t* operation, const wchar_t* text)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kx2dContourOffsetterImpl::") + operation + L": " + text);
}

/// The elements of contours, to find those near a corner.
template <class T>
kxBoundingBoxesTree<kx2dGeometry<T>> MakeTree(const std::vector<kx2dContour<T>>& contours)
{
    std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> elements;
    for (const kx2dContour<T>& contour : contours)
        elements.insert(elements.end(), contour.GetElements().begin(), contour.GetElements().end());
    return kxBoundingBoxesTree<kx2dGeometry<T>>(std::move(elements));
}

/// What a corner must not come close to: elements, and how far to move it before it is tested against them.
template <class T>
struct ContourGeometryTree
{
    kxBoundingBoxesTree<kx2dGeometry<T>> elements{{}};
    T offsetDistance = 0;
};

template <class T>
bool DoesContourOffsetHitTree(const ContourGeometryTree<T>& tree, const kx2dContour<T>& contour)
{
    return !tree.elements.GetItems().empty() &&
           kxIsIntersect::CheckContoursWithTree(
               kx2dContourOffsetterImpl::OffsetContoursLeft(std::vector{contour}, tree.offsetDistance), tree.elements);
}

/// Puts corners in place of the arcs of one offset.
template <class T>
class CornerMaker
{
public:
    using Contour = kx2dContour<T>;
    using Elements = typename Contour::Elements;

    struct Options
    {
        T radius;
        bool clockwise;
        T startAngle;
        T endAngle;
        T extension;
    };

    CornerMaker(const std::vector<Contour>& contours, const ContourGeometryTree<T>& keptClear, const Options& options)
        : m_offset(MakeTree(contours)), m_keptClear(keptClear), m_options(options)
    {
        const auto check = [](bool isGood, const wchar_t* text)
        {
            if (!isGood)
                ThrowIn(L"ReplaceArcsWithSharpCorners", text);
        };
        check(options.radius > tolerance, L"Arc radius must be greater than zero.");
        check(options.startAngle >= 5 - tolerance, L"Start angle must be greater or equal to 5 degrees.");
        check(options.endAngle <= 179 + tolerance, L"End angle must be lower or equal to 179 degrees.");
        check(options.extension > tolerance, L"Extension length must be greater than zero.");
    }

    Contour ReplaceArcs(const Contour& contour)
    {
        const bool isClosed = contour.IsClosed();
        const Contour merged = kx2dArcMerger::MergeContourArcs(contour, false);
        const auto& elements = merged.GetElements();
        Elements result;
        // An end that was an arc lies in its corner now: there a closed contour starts, and an open one is cut off.
        bool isStartRound = false, isEndRound = false;
        for (const auto& element : elements)
        {
            Elements corner = MakeCorner(*element);
            isEndRound = !corner.empty();
            isStartRound = isStartRound || (isEndRound && &element == &elements.front());
            if (isEndRound)
                result.splice(result.end(), corner);
            else
                result.push_back(element);
        }
        if (!isClosed)
        {
            if (isStartRound)
                result.pop_front();
            if (isEndRound && elements.size() > 1)
                result.pop_back();
        }
        else if (isEndRound)
            for (std::size_t pieces = m_lastCornerSize; pieces > 1; --pieces)
                result.splice(result.begin(), result, std::prev(result.end()));
        else if (isStartRound)
            result.splice(result.end(), result, result.begin());

        Contour sharp;
        sharp.ChangeElements().swap(result);
        return sharp;
    }

private:
    static constexpr T tolerance = GeometryConstants<T>::relativeTolerance;

    /// Empty when the element isn't an arc round a corner, or has to stay.
    Elements MakeCorner(const kx2dGeometry<T>& element)
    {
        const kx2dArc<T>* const arc = FindArc(element);
        if (!arc || std::abs(arc->GetSweepAngle()) > T(180.001) || arc->IsClockwise() != m_options.clockwise ||
            std::abs(arc->GetRadius() - m_options.radius) > T(1e-6) * std::min(arc->GetRadius(), m_options.radius))
            return {};
        const T angle = 180 - std::abs(arc->GetSweepAngle());
        const bool isInRange = m_options.startAngle <= angle + tolerance && angle <= m_options.endAngle + tolerance;
        for (const T factor : {T(1000), T(1)})
        {
            if (factor > 1 && !isInRange)
                continue;
            const Contour corner =
                kx2dContourOffsetterImpl::ReplaceArcWithSharpCorner(*arc, factor * m_options.extension);
            if (corner.GetElements().size() < 2 || IsInTheWay(corner))
                continue;
            m_lastCornerSize = corner.GetElements().size();
            m_corners.insert(m_corners.end(), corner.GetElements().begin(), corner.GetElements().end());
            return corner.GetElements();
        }
        return {};
    }

    bool IsInTheWay(const Contour& corner) const
    {
        const auto isMeeting = [&](const kx2dGeometry<T>& piece, const kx2dGeometry<T>& other)
        {
            return piece.GetBoundingBox().Overlaps(other.GetBoundingBox()) &&
                   HasIntersectionOutside(piece, other, corner.GetStartPoint(), corner.GetEndPoint());
        };
        for (const auto& piece : corner.GetElements())
        {
            bool isFree = std::ranges::none_of(m_corners, [&](const auto& other) { return isMeeting(*piece, *other); });
            m_offset.Search([&](const auto& box) { return isFree && box.Overlaps(piece->GetBoundingBox()); },
                            [&](const kx2dGeometry<T>& other) { return isFree = !isMeeting(*piece, other); });
            if (!isFree)
                return true;
        }
        return DoesContourOffsetHitTree(m_keptClear, corner);
    }

    /// The corner does meet its neighbours, and the arc that it replaces, in its ends.
    static bool HasIntersectionOutside(const kx2dGeometry<T>& piece, const kx2dGeometry<T>& other,
                                       const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
    {
        constexpr T near = T(1e-4);
        return std::ranges::any_of(kxIsIntersect::GetIntersectionPoints(piece, other),
                                   [&](const auto& meeting)
                                   {
                                       return (meeting.point - start).SquaredLength() > near * near &&
                                              (meeting.point - end).SquaredLength() > near * near;
                                   });
    }

    kxBoundingBoxesTree<kx2dGeometry<T>> m_offset;
    const ContourGeometryTree<T>& m_keptClear;
    Options m_options;
    std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> m_corners; ///< made so far
    std::size_t m_lastCornerSize = 0;
};

template <class T>
std::vector<kx2dContour<T>> MakeCorners(const std::vector<kx2dContour<T>>& contours,
                                        const ContourGeometryTree<T>& keptClear,
                                        const typename CornerMaker<T>::Options& options)
{
    std::vector<kx2dContour<T>> result;
    if (contours.empty())
        return result;
    CornerMaker<T> maker(contours, keptClear, options);
    for (const kx2dContour<T>& contour : contours)
        result.push_back(maker.ReplaceArcs(contour));
    return result;
}

template <class T>
void CheckExtension(T extension, const wchar_t* operation)
{
    if (!(extension >= 0))
        ThrowIn(operation, L"Extension length must be greather or equal to zero");
}

} // namespace

template <class T>
std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::SharpCornersOffsetContourLeft(
    const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> distance, std::type_identity_t<T> startAngle,
    std::type_identity_t<T> endAngle, std::type_identity_t<T> extension, std::type_identity_t<T> tolerance)
{
    CheckExtension(extension, L"SharpCornersOffsetContourLeft");
    // Away from the contours that the corners belong to.
    const ContourGeometryTree<T> keptClear{MakeTree(contours), std::copysign(tolerance, distance)};
    return MakeCorners<T>(OffsetContoursLeft(contours, distance), keptClear,
                          {std::abs(distance), distance > 0, startAngle, endAngle, extension});
}

template <class T>
std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::SharpCornersOffsetContourOutside(
    const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> distance, std::type_identity_t<T> startAngle,
    std::type_identity_t<T> endAngle, std::type_identity_t<T> extension)
{
    CheckExtension(extension, L"SharpCornersOffsetContourOutside");
    // A region that shrinks has its corners on the right of its boundary.
    return ReplaceArcsWithSharpCorners(OffsetContours(contours, distance), std::abs(distance), distance < 0, startAngle,
                                       endAngle, extension);
}

template <class T>
std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::ReplaceArcsWithSharpCorners(
    const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> radius, bool clockwise,
    std::type_identity_t<T> startAngle, std::type_identity_t<T> endAngle, std::type_identity_t<T> extension)
{
    return MakeCorners<T>(contours, {}, {radius, clockwise, startAngle, endAngle, extension});
}

template <class T>
kx2dContour<T> kx2dContourOffsetterImpl::ReplaceArcWithSharpCorner(const kx2dArc<T>& arc,
                                                                   std::type_identity_t<T> extension)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    const T sweep = std::abs(arc.GetSweepAngle()), radius = arc.GetRadius();
    kx2dContour<T> corner;
    if (!(sweep > 5 + tolerance) || sweep > T(180.001) || DoPointsCoincide(arc.GetStartPoint(), arc.GetEndPoint()))
    {
        corner.AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dArc<T>(arc)));
        return corner;
    }
    const auto tip = std::abs(sweep - 180) <= T(0.001) ? std::nullopt : GetTangentCorner(arc);
    if (tip && (*tip - arc.GetCenter()).Length() - radius <= extension + tolerance)
    {
        corner.AddGeometry(MakeLine(arc.GetStartPoint(), *tip));
        corner.AddGeometry(MakeLine(*tip, arc.GetEndPoint()));
        return corner;
    }
    // One extension beyond the arc a line across cuts the tangents. The new arc touches them as far from there as it
    // touches that line.
    const T halfTurn = sweep / 2 * measures::radiansPerDegree<T>;
    const T toCut = (extension + radius * (1 - std::cos(halfTurn))) / std::sin(halfTurn);
    const T length = toCut * (1 + std::cos(halfTurn)) - radius * std::sin(halfTurn);
    for (const auto& piece : MakeJoinedTangents(arc, std::max(T(0), length)))
        corner.AddGeometry(piece);
    return corner;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::SharpCornersOffsetContourLeft(                      \
        const std::vector<kx2dContour<T>>&, T, T, T, T, T);                                                            \
    template std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::SharpCornersOffsetContourOutside(                   \
        const std::vector<kx2dContour<T>>&, T, T, T, T);                                                               \
    template std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::ReplaceArcsWithSharpCorners(                        \
        const std::vector<kx2dContour<T>>&, T, bool, T, T, T);                                                         \
    template kx2dContour<T> kx2dContourOffsetterImpl::ReplaceArcWithSharpCorner(const kx2dArc<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
