#include "cadcam/offset/kx2dContourOffsetterImpl.h"

#include "cadcam/contours/kx2dContourElements.h"
#include "cadcam/contours/kx2dContourFlattening.h"
#include "cadcam/contours/kx2dQuadrantSplitter.h"
#include "cadcam/geometry/AngleHelpers.h"
#include "cadcam/geometry/kx2dArc.h"
#include "cadcam/geometry/kx2dLine.h"
#include "cadcam/geometry/kxArcOrLineVisitors.h"
#include "cadcam/geometry/kxScaleCalculator.h"
#include "cadcam/intersect/kx2dPointLocation.h"
#include "cadcam/measure/LengthTests.h"
#include "cadcam/offset/NarrowContour.h"
#include "cadcam/offset/OffsetBoundary.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>
#include <limits>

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

/// One or two arcs that turn by no more than three quarters. Their ends tell where their circles are.
std::vector<OffsetCurve> OpenArc(const kx2dArc<double>& arc)
{
    const OffsetCurve curve(arc);
    if (std::abs(arc.GetSweepAngle()) <= 270)
        return {curve};
    const double quarter = 90 * std::round((arc.GetStartAngle() + arc.GetSweepAngle() / 2) / 90);
    const double middle = (quarter - arc.GetStartAngle()) / arc.GetSweepAngle() * curve.length;
    const Point point = curve.GetPoint(middle);
    return {curve.GetPart(0, middle, curve.start, point), curve.GetPart(middle, curve.length, point, curve.end)};
}

/// In double, where the ends of the arcs have to lie on their circles more exactly.
template <class T>
Contours Widen(const std::vector<kx2dContour<T>>& contours)
{
    Contours widened;
    widened.reserve(contours.size());
    for (const kx2dContour<T>& contour : contours)
    {
        const Contour converted = kx2dContourUtils::ConvertContourType<T, double>(contour);
        widened.emplace_back();
        for (const Contour::Element& element : converted.GetElements())
            if (const auto* arc = dynamic_cast<const kx2dArc<double>*>(&*element))
                for (const OffsetCurve& part : OpenArc(*arc))
                    widened.back().AddGeometry(MakeElement(part, {}, 0));
            else
                widened.back().AddGeometry(element);
    }
    return widened;
}

/// The boundary around contours, in coordinates that count from their middle: there they have the most digits.
class BoundaryAround
{
public:
    BoundaryAround(const Contours& contours, double distance)
    {
        const kx2dBoundingBox<double> box = kx2dContourUtils::GetBoundingBox(contours);
        m_origin = 0.5 * (box.min + box.max);
        double scale = distance;
        for (const Contour& contour : contours)
            scale = std::max(scale, distance + kxScaleCalculator<double>::GetScale(contour));
        m_rounding = scale * std::numeric_limits<double>::epsilon();
        // Contours that nearly touch may need to be taken for touching ones.
        for (double tolerance = 1e3 * m_rounding; tolerance < 1e7 * m_rounding; tolerance *= 10)
        {
            m_graph.emplace(contours, m_origin, tolerance);
            if (auto loops = TraceOffsetBoundary(*m_graph, distance, 10 * tolerance, m_rounding))
            {
                m_loops = std::move(*loops);
                return;
            }
        }
        throw misc::kxException(0, openResult);
    }

    const kx2dContourOffsetGraph& GetGraph() const { return *m_graph; }
    const std::vector<OffsetLoop>& GetLoops() const { return m_loops; }
    double GetRounding() const { return m_rounding; }

    Point GetMiddlePoint(const OffsetBoundaryPart& part) const
    {
        return part.curve.GetPoint(part.curve.length / 2) + m_origin;
    }

    Contour::Element MakeElement(const OffsetBoundaryPart& part) const
    {
        return cadcam::MakeElement(part.curve, m_origin, m_rounding);
    }

private:
    Point m_origin;
    double m_rounding;
    std::optional<kx2dContourOffsetGraph> m_graph;
    std::vector<OffsetLoop> m_loops;
};

Contour SplitArcs(const Contour& contour, const BoundaryAround& boundary, double distance)
{
    return SplitContourAtQuadrantPoints(contour, 4 * std::sqrt(boundary.GetRounding() * distance));
}

Contours OffsetRegion(const Contours& contours, double distance)
{
    const BoundaryAround boundary(contours, std::abs(distance));
    std::vector<Contour::Element> pieces;
    for (const Contour& contour : contours)
    {
        const Contour split = SplitContourAtQuadrantPoints(contour);
        pieces.insert(pieces.end(), split.GetElements().begin(), split.GetElements().end());
    }
    const kxBoundingBoxesTree<kx2dGeometry<double>> region(std::move(pieces));

    Contours result;
    for (const OffsetLoop& loop : boundary.GetLoops())
    {
        // A loop comes nowhere near the contours, so all of it lies on one side of them.
        const auto longest = std::max_element(
            loop.begin(), loop.end(), [](const auto& a, const auto& b) { return a.curve.length < b.curve.length; });
        const auto location = GetPointLocation(boundary.GetMiddlePoint(*longest), region, boundary.GetRounding());
        if ((location == PointLocation::Inside) != (distance < 0))
            continue;
        Contour contour;
        for (const OffsetBoundaryPart& part : loop)
            contour.AddGeometry(boundary.MakeElement(part));
        if (distance < 0)
            contour.Reverse();
        result.push_back(SplitArcs(contour, boundary, std::abs(distance)));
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
        // Where contours run there and back, both sides are left and right. Then the edges before and behind tell.
        std::rotate(round.begin(), std::find_if(round.begin(), round.end(), isOneWay), round.end());
        for (auto edge = round.begin(); edge != round.end();)
        {
            const auto last = std::find_if(edge, round.end(), isOneWay);
            const bool isSpikeOnSide = edge == round.begin() || isOnSide(*std::prev(edge)) ||
                                       isOnSide(last == round.end() ? round.front() : *last);
            for (; edge != last; ++edge)
                result[*edge] = isSpikeOnSide;
            if (last != round.end())
                result[*edge++] = isOnSide(*last);
        }
    }
    return result;
}

Contours OffsetToLeft(const Contours& contours, double distance)
{
    const BoundaryAround boundary(contours, std::abs(distance));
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
            Contour contour;
            for (; part != loop.end() && isOnSide(*part); ++part)
                contour.AddGeometry(boundary.MakeElement(*part));
            if (distance > 0)
                contour.Reverse();
            result.push_back(SplitArcs(contour, boundary, std::abs(distance)));
        }
    }
    return result;
}

template <class T>
std::vector<kx2dContour<T>> Offset(const std::vector<kx2dContour<T>>& contours, T distance,
                                   Contours (*offset)(const Contours&, double))
{
    if (contours.empty() || std::abs(distance) <= GeometryConstants<T>::relativeTolerance)
        return contours;
    std::vector<kx2dContour<T>> result;
    for (Contour& contour : offset(Widen(contours), distance))
        if (kx2dContour<T> narrow = NarrowContour<T>(std::move(contour)); !narrow.GetElements().empty())
            result.push_back(std::move(narrow));
    return result;
}

} // namespace

template <class T>
void kx2dContourOffsetterImpl::ValidateInput(const std::vector<kx2dContour<T>>& contours)
{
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
    std::vector<kx2dContour<T>> result = Offset(contours, distance, OffsetRegion);
    ValidateOutput(result);
    return result;
}

template <class T>
std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::OffsetContoursLeft(const std::vector<kx2dContour<T>>& contours,
                                                                         std::type_identity_t<T> distance)
{
    return Offset(contours, distance, OffsetToLeft);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::OffsetContours(const std::vector<kx2dContour<T>>&,  \
                                                                                  T);                                  \
    template std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::OffsetContoursLeft(                                 \
        const std::vector<kx2dContour<T>>&, T);                                                                        \
    template void kx2dContourOffsetterImpl::ValidateInput(const std::vector<kx2dContour<T>>&);                         \
    template void kx2dContourOffsetterImpl::ValidateOutput(const std::vector<kx2dContour<T>>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
