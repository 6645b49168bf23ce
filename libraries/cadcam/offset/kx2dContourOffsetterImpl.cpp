#include "cadcam/offset/kx2dContourOffsetterImpl.h"

#include "cadcam/contours/pieces/CheckFinite.h"
#include "cadcam/contours/pieces/ContourElements.h"
#include "cadcam/contours/pieces/QuadrantSplitter.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/measure/LengthComparison.h"
#include "cadcam/offset/NarrowContour.h"
#include "cadcam/offset/OffsetBoundary.h"
#include "cadcam/offset/WidenContours.h"
#include "misc/errors/kxException.h"
#include "misc/math/kxFloatExceptionGuard.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

namespace cadcam
{

namespace
{

using Contour = kx2dContour<double>;
using Contours = std::vector<Contour>;
using Point = OffsetCurve::Point;

template <class T>
void CheckClosed(const std::vector<kx2dContour<T>>& contours, const wchar_t* message)
{
    for (const kx2dContour<T>& contour : contours)
        if (IsGeometryLengthAbove<T>(contour, 0) && !contour.IsClosed())
            throw misc::kxException(0, message);
}

constexpr const wchar_t* openResult =
    L"cadcam::kx2dContourOffsetterImpl::ValidateOutput: Produces open contour by unknown mistake.";

double GetScale(const kx2dBoundingBox<double>& box)
{
    return std::max({-box.min.x, -box.min.y, box.max.x, box.max.y});
}

/// The boundary around contours, in coordinates that count from their middle: there they have the most digits.
class BoundaryAround
{
public:
    /// The epsilon is that of the numbers in which the contours came, and in which the result is wanted.
    BoundaryAround(const Contours& contours, double distance, double epsilon, bool doSidesMatter)
    {
        const kx2dBoundingBox<double> box = kx2dContourUtils::GetBoundingBox(contours);
        m_origin = 0.5 * (box.min + box.max);
        const double scale = distance + GetScale(box);
        m_rounding = scale * std::numeric_limits<double>::epsilon();
        // A gap that those numbers can't tell from none is closed.
        const double resolution = std::min(2 * scale * epsilon, distance / 1000);
        const auto trace = [&](double tolerance, double shift)
        {
            m_shift = shift + 2 * resolution;
            m_graph.emplace(contours, m_origin, tolerance);
            m_loops = TraceOffsetBoundary(*m_graph, distance, m_shift, m_rounding);
            return m_loops.has_value();
        };
        // A way there and back must be one edge: as two, each might hide the wanted side of the other.
        const double finest = 1e3 * m_rounding;
        if (doSidesMatter && resolution > finest && trace(resolution, 10 * finest))
            return;
        // Contours that nearly touch may need to be taken for touching ones. Every step costs accuracy.
        for (double tolerance = finest; tolerance < 2e5 * finest; tolerance *= 2)
            if (trace(tolerance, 10 * tolerance))
                return;
        throw misc::kxException(0, openResult);
    }

    const kx2dContourOffsetGraph& GetGraph() const { return *m_graph; }
    const std::vector<OffsetLoop>& GetLoops() const { return *m_loops; }
    double GetRounding() const { return m_rounding; }

    /// A point next to a part that is clear of the contours, however small the distance.
    Point GetPointBeside(const OffsetBoundaryPart& part) const
    {
        const double middle = part.curve.length / 2;
        return part.curve.GetPoint(middle) + m_shift * TurnRight(part.curve.GetDirection(middle)) + m_origin;
    }

    Contour MakeContour(std::span<const OffsetBoundaryPart> parts, bool isReversed) const
    {
        Contour contour;
        for (const OffsetBoundaryPart& part : parts)
            if (part.curve.start + m_origin != part.curve.end + m_origin)
                contour.AddGeometry(MakeElement(part.curve, m_origin, m_rounding));
        if (isReversed)
            contour.Reverse();
        return contour;
    }

private:
    Point m_origin;
    double m_rounding;
    double m_shift;
    std::optional<kx2dContourOffsetGraph> m_graph;
    std::optional<std::vector<OffsetLoop>> m_loops;
};

Contours OffsetRegion(const Contours& contours, double distance, double epsilon)
{
    const BoundaryAround boundary(contours, std::abs(distance), epsilon, false);
    std::vector<Contour::Element> pieces;
    for (const Contour& contour : contours)
    {
        const Contour split = SplitContourAtQuadrantPoints(contour);
        pieces.insert(pieces.end(), split.GetElements().begin(), split.GetElements().end());
    }
    // The rays that tell inside from outside are level.
    std::ranges::sort(pieces, {},
                      [](const Contour::Element& piece) { return piece->GetStartPoint().y + piece->GetEndPoint().y; });
    const kxBoundingBoxesTree<kx2dGeometry<double>> region(std::move(pieces));

    // Where a result starts and which comes first doesn't depend on how the contours were given.
    std::vector<OffsetLoop> loops = boundary.GetLoops();
    const auto getStart = [](const OffsetBoundaryPart& part)
    { return std::pair(part.curve.start.x, part.curve.start.y); };
    for (OffsetLoop& loop : loops)
        std::ranges::rotate(loop, std::ranges::min_element(loop, {}, getStart));
    std::ranges::sort(loops, {}, [&](const OffsetLoop& loop) { return getStart(loop.front()); });

    Contours result;
    for (const OffsetLoop& loop : loops)
    {
        // A loop comes nowhere near the contours, so all of it lies on one side of them.
        const auto longest = std::max_element(
            loop.begin(), loop.end(), [](const auto& a, const auto& b) { return a.curve.length < b.curve.length; });
        const auto location = GetPointLocation(boundary.GetPointBeside(*longest), region, boundary.GetRounding());
        if ((location == PointLocation::Inside) == (distance < 0))
            result.push_back(boundary.MakeContour(loop, distance < 0));
    }
    return result;
}

/// The edges whose right side is the wanted side of the contours as they run.
std::vector<bool> FindEdgesOnSide(const kx2dContourOffsetGraph& graph, bool isLeft)
{
    const auto& edges = graph.GetEdges();
    const auto isOnSide = [&](std::size_t edge)
    { return edges[isLeft ? kx2dContourOffsetGraph::GetTwin(edge) : edge].isTravelled; };
    const auto isOneWay = [&](std::size_t edge)
    { return edges[edge].isTravelled != edges[kx2dContourOffsetGraph::GetTwin(edge)].isTravelled; };

    std::vector<bool> result(edges.size());
    std::vector<bool> isDone(edges.size());
    std::vector<std::size_t> round;
    for (std::size_t first = 0; first < edges.size(); ++first)
    {
        round.clear();
        for (std::size_t edge = first; !isDone[edge]; edge = edges[edge].next)
        {
            isDone[edge] = true;
            round.push_back(edge);
        }
        // Where contours run there and back, both sides are left and right. But a spike, whose two sides follow each
        // other, only counts on the side where it stands. The edges before and behind it tell which that is.
        std::rotate(round.begin(), std::find_if(round.begin(), round.end(), isOneWay), round.end());
        for (auto edge = round.begin(); edge != round.end();)
        {
            const auto last = std::find_if(edge, round.end(), isOneWay);
            const bool isSpikeOnSide = edge == round.begin() || isOnSide(*std::prev(edge)) ||
                                       isOnSide(last == round.end() ? round.front() : *last);
            std::sort(edge, last);
            for (const auto run = edge; edge != last; ++edge)
                result[*edge] = isSpikeOnSide || !std::binary_search(run, last, kx2dContourOffsetGraph::GetTwin(*edge));
            if (last != round.end())
                result[*edge++] = isOnSide(*last);
        }
    }
    return result;
}

Contours OffsetToLeft(const Contours& contours, double distance, double epsilon)
{
    const BoundaryAround boundary(contours, std::abs(distance), epsilon, true);
    const auto& edges = boundary.GetGraph().GetEdges();
    const std::vector<bool> isEdgeOnSide = FindEdgesOnSide(boundary.GetGraph(), distance > 0);
    // What goes round a mere point has no side.
    const auto isOnSide = [&](const OffsetBoundaryPart& part)
    {
        return part.edge < edges.size() && isEdgeOnSide[part.edge] &&
               (!part.isJunction || isEdgeOnSide[edges[part.edge].next]);
    };

    Contours result;
    for (OffsetLoop loop : boundary.GetLoops())
    {
        // No run goes on from the end of the loop to its start, unless all of it is one.
        std::rotate(loop.begin(), std::find_if_not(loop.begin(), loop.end(), isOnSide), loop.end());
        for (auto part = std::find_if(loop.begin(), loop.end(), isOnSide); part != loop.end();
             part = std::find_if(part, loop.end(), isOnSide))
        {
            const auto first = std::exchange(part, std::find_if_not(part, loop.end(), isOnSide));
            result.push_back(boundary.MakeContour({first, part}, distance > 0));
        }
    }
    return result;
}

template <class T>
bool IsCopy(const std::vector<kx2dContour<T>>& contours, T distance)
{
    return contours.empty() || std::abs(distance) <= GeometryConstants<T>::relativeTolerance;
}

/// Cuts the arcs where they reach furthest to a side, but cuts nothing off that T can't tell from a line.
template <class T>
std::vector<kx2dContour<T>> SplitAndNarrow(Contours offset, T distance)
{
    for (Contour& contour : offset)
    {
        const double rounding =
            (GetScale(contour.GetBoundingBox()) + std::abs(distance)) * std::numeric_limits<T>::epsilon();
        contour = SplitContourAtQuadrantPoints(contour, 4 * std::sqrt(rounding * std::abs(distance)));
    }
    return NarrowContours<T>(std::move(offset));
}

} // namespace

template <class T>
Contours kx2dContourOffsetterImpl::OffsetInDouble(const std::vector<kx2dContour<T>>& contours, T distance, Side side)
{
    const misc::kxFloatExceptionGuard silence(false);
    CheckFinite(contours);
    CheckFinite(distance);
    const Contours widened = WidenContours(contours);
    if (IsCopy(contours, distance))
        return widened;
    if (std::ranges::all_of(widened, [](const Contour& contour) { return contour.GetElements().empty(); }))
        return {};
    Contours offset =
        (side == Side::Outside ? OffsetRegion : OffsetToLeft)(widened, distance, std::numeric_limits<T>::epsilon());
    return NarrowContours<double>(std::move(offset));
}

template <class T>
void kx2dContourOffsetterImpl::ValidateInput(const std::vector<kx2dContour<T>>& contours)
{
    CheckFinite(contours);
    CheckClosed(contours, L"cadcam::kx2dContourOffsetterImpl::ValidateInput: Doesn't support open contours.");
}

template <class T>
void kx2dContourOffsetterImpl::ValidateOutput(const std::vector<kx2dContour<T>>& contours)
{
    CheckClosed(contours, openResult);
}

template <class T>
std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::OffsetContours(const std::vector<kx2dContour<T>>& contours,
                                                                     std::type_identity_t<T> distance)
{
    ValidateInput(contours);
    if (IsCopy(contours, distance))
        return contours;
    std::vector<kx2dContour<T>> result = SplitAndNarrow(OffsetInDouble(contours, distance, Side::Outside), distance);
    ValidateOutput(result);
    return result;
}

template <class T>
std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::OffsetContoursLeft(const std::vector<kx2dContour<T>>& contours,
                                                                         std::type_identity_t<T> distance)
{
    return IsCopy(contours, distance) ? contours
                                      : SplitAndNarrow(OffsetInDouble(contours, distance, Side::Left), distance);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::OffsetContours(const std::vector<kx2dContour<T>>&,  \
                                                                                  T);                                  \
    template std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::OffsetContoursLeft(                                 \
        const std::vector<kx2dContour<T>>&, T);                                                                        \
    template Contours kx2dContourOffsetterImpl::OffsetInDouble(const std::vector<kx2dContour<T>>&, T, Side);           \
    template void kx2dContourOffsetterImpl::ValidateInput(const std::vector<kx2dContour<T>>&);                         \
    template void kx2dContourOffsetterImpl::ValidateOutput(const std::vector<kx2dContour<T>>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
