#include "cc/convert/fromtool/kxContour2PrimitiveConversion.h"

#include "cadcam/arcs/kxPolyLineArcFitter.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cc/convert/describe/StackOutline.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>

namespace cc
{

namespace
{

using Point = cadcam::kxTPoint2d<double>;
using Arc = cadcam::kx2dArc<double>;

constexpr double tolerance = 1e-9;
constexpr double level = 1e-6; // what rises or falls by no more has no wall
constexpr double smallestRadius = 1e-9;
constexpr double smallestCavity = 1e-8;
constexpr double overlap = 1e-8; // what lies in the plane of a face doesn't collide
constexpr double halfCircle = 180.000001;
constexpr double largestFittedRadius = 1000.0;

/// A piece of the profile from its lower to its upper end.
struct Wall
{
    Point lower;
    Point upper;
    std::optional<Arc> arc = {};

    double GetRadiusAt(double y) const { return std::lerp(lower.x, upper.x, (y - lower.y) / (upper.y - lower.y)); }
};

bool BulgesOutwards(const Arc& arc)
{
    const Point& start = arc.GetStartPoint();
    const Point& end = arc.GetEndPoint();
    return !arc.IsClockwise() && arc.GetSweepAngle() <= halfCircle && end.y > start.y &&
           arc.GetCenter().x <= std::min(start.x, end.x) + tolerance;
}

class Conversion
{
public:
    Conversion(const kxTolerance& outputTolerance, double axialOffset, std::uint32_t mode, bool rejectWideArcs)
        : m_primitives(outputTolerance), m_axialOffset(axialOffset), m_mode(mode), m_rejectWideArcs(rejectWideArcs)
    {
    }

    void Read(const cadcam::kx2dGeometry<double>& geometry)
    {
        cadcam::VisitKind(geometry, [this](const auto& kind) { ReadKind(kind); });
    }

    void ReadPoints(std::span<const Point> points)
    {
        for (std::size_t i = 1; i < points.size(); ++i)
            ReadLine(points[i - 1], points[i]);
    }

    void Write(kxPrimitiveVector& output)
    {
        for (const Wall& wall : m_outer)
            m_top = std::max(m_top, wall.upper.y);
        for (const Wall& wall : m_outer)
            wall.arc ? AddArc(wall) : AddLine(wall);

        // A whole torus is checked faster than its lower half, and is a solid shape too.
        StackOutline outline;
        outline.Add(m_primitives);
        for (const auto& primitive : m_primitives)
        {
            kxPrimitiveVector whole(output.GetTolerance());
            if (const auto* piece = dynamic_cast<const kxCollPrimitiveTruncatedGeo*>(primitive.get());
                piece && IsLowerHalf(*piece))
                whole.AddTorus(piece->GetProfile().GetLargestRadius(), piece->GetProfile().arcRadius,
                               piece->GetBottomHeight());
            const bool fits = whole.GetSize() > 0 && (m_elementCount == 1 || outline.Covers(whole[0]));
            output.Add((fits ? whole[0] : *primitive).Clone());
        }
    }

private:
    void ReadKind(const cadcam::kx2dPoint<double>&) { cadcam::ThrowNotImplemented(); }
    void ReadKind(const cadcam::kx2dLine<double>& line) { ReadLine(line.GetStartPoint(), line.GetEndPoint()); }
    void ReadKind(const cadcam::kx2dPolyLine<double>& polyLine) { ReadPoints(polyLine.GetPoints()); }
    void ReadKind(const cadcam::kx2dContour<double>& contour)
    {
        for (const auto& element : contour.GetElements())
            Read(*element);
    }
    void ReadKind(const Arc& arc)
    {
        const double rise = arc.GetEndPoint().y - arc.GetStartPoint().y;
        if (m_rejectWideArcs && std::abs(arc.GetSweepAngle()) > halfCircle && rise >= -tolerance)
            throw misc::kxException(0, L"Sweep angle more than 180 degrees is not supported in conversion");
        if (!BulgesOutwards(arc))
            return ReadPoints(GetChords(arc));
        ++m_elementCount;
        if (rise > level)
            m_outer.push_back({arc.GetStartPoint(), arc.GetEndPoint(), arc});
    }

    void ReadLine(const Point& start, const Point& end)
    {
        ++m_elementCount;
        if (std::max(start.x, end.x) <= tolerance)
            return;
        if (end.y - start.y > level)
            m_outer.push_back({start, end});
        else if (start.y - end.y > level)
            m_inner.push_back({end, start});
    }

    std::vector<Point> GetChords(const Arc& arc) const
    {
        const double deviation = m_primitives.GetTolerance().GetTolerance();
        if (!(deviation > 0.0))
            throw misc::kxException(0, L"Contour to primitive conversion failed, but could not find point of failure");
        return cadcam::kx2dGeometryPolygonizer<double>::ToPolyLine(arc, deviation).GetPoints();
    }

    static bool IsLowerHalf(const kxCollPrimitiveTruncatedGeo& piece)
    {
        const ArcProfile& profile = piece.GetProfile();
        return profile.centerRadius >= 0.0 && piece.GetLowerCutHeight() <= tolerance &&
               std::abs(piece.GetUpperCutHeight() - profile.arcRadius) <= tolerance;
    }

    /// The inner walls that share heights with an outer one.
    std::vector<const Wall*> FindBeside(const Wall& outer) const
    {
        std::vector<const Wall*> walls;
        for (const Wall& wall : m_inner)
            if (std::min(wall.upper.y, outer.upper.y) - std::max(wall.lower.y, outer.lower.y) > level)
                walls.push_back(&wall);
        return walls;
    }

    /// Only cones can be hollow.
    void AddArc(const Wall& wall)
    {
        const Arc& arc = *wall.arc;
        if (!FindBeside(wall).empty())
        {
            const std::vector<Point> points = GetChords(arc);
            for (std::size_t i = 1; i < points.size(); ++i)
                if (points[i].y - points[i - 1].y > level)
                    AddLine({points[i - 1], points[i]});
            return;
        }
        const Point& center = arc.GetCenter();
        const double radius = arc.GetRadius();
        const double reach = center.x < -tolerance
                                 ? std::sqrt(std::max((radius + center.x) * (radius - center.x), 0.0)) - tolerance
                                 : radius;
        const double lower = std::max(wall.lower.y - center.y, -reach);
        const double upper = std::min(wall.upper.y - center.y, reach);
        if (upper - lower > level)
            m_primitives.AddTruncatedTorus(center.x + radius, radius, center.y + lower + m_axialOffset,
                                           {radius + lower, radius + upper, m_mode});
    }

    /// An outer and an inner wall that coincide are a fin or a slit without width. Behind a slit there is material.
    bool HasMaterialWithin(double radius, double y) const
    {
        const auto isAround = [&](const Wall& wall)
        { return wall.lower.y < y && wall.upper.y >= y && wall.GetRadiusAt(y) >= radius; };
        return std::ranges::count_if(m_outer, isAround) > std::ranges::count_if(m_inner, isAround);
    }

    /// In bands, each with the one inner wall that comes next towards the axis, or with none.
    void AddLine(const Wall& wall)
    {
        const std::vector<const Wall*> beside = FindBeside(wall);
        std::vector<double> heights = {wall.lower.y, wall.upper.y};
        for (const Wall* inner : beside)
            for (const double y : {inner->lower.y, inner->upper.y})
                if (y > wall.lower.y + level && y < wall.upper.y - level)
                    heights.push_back(y);
        std::ranges::sort(heights);
        heights.erase(std::unique(heights.begin(), heights.end(), [](double a, double b) { return b - a <= level; }),
                      heights.end());

        const auto findInner = [&](std::size_t band)
        {
            const double y = 0.5 * (heights[band - 1] + heights[band]);
            const double radius = wall.GetRadiusAt(y);
            const bool skipsSlit = !beside.empty() && HasMaterialWithin(radius - level, y);
            const double limit = skipsSlit ? radius - level : radius + level;
            const Wall* nearest = nullptr;
            for (const Wall* inner : beside)
                if (inner->lower.y < y && inner->upper.y > y && inner->GetRadiusAt(y) <= limit &&
                    (!nearest || inner->GetRadiusAt(y) > nearest->GetRadiusAt(y)))
                    nearest = inner;
            return nearest;
        };
        for (std::size_t first = 1, last = 1; first < heights.size(); first = ++last)
        {
            const Wall* inner = findInner(first);
            while (last + 1 < heights.size() && findInner(last + 1) == inner)
                ++last;
            AddBand(wall, inner, heights[first - 1], heights[last]);
        }
    }

    void AddBand(const Wall& outer, const Wall* inner, double bottom, double top)
    {
        const double floor = inner ? smallestCavity : smallestRadius;
        const double bottomRadius = std::max(outer.GetRadiusAt(bottom), floor);
        const double topRadius = std::max(outer.GetRadiusAt(top), floor);
        const double height = top - bottom + (top < m_top ? overlap : 0.0);
        if (!inner)
            return m_primitives.AddCone(bottomRadius, topRadius, height, bottom + m_axialOffset, m_mode);

        kxPrimitiveVector solid(m_primitives.GetTolerance());
        solid.AddCone(bottomRadius, topRadius, height, bottom + m_axialOffset, m_mode);
        const CollisionInteriorGeometry cavity = {std::clamp(inner->GetRadiusAt(bottom), floor, bottomRadius),
                                                  std::clamp(inner->GetRadiusAt(top), floor, topRadius), height};
        m_primitives.Add(std::make_unique<CollisionHollowGeometry>(solid[0], cavity));
    }

    kxPrimitiveVector m_primitives;
    double m_axialOffset;
    std::uint32_t m_mode;
    bool m_rejectWideArcs;

    std::vector<Wall> m_outer;
    std::vector<Wall> m_inner;
    std::size_t m_elementCount = 0;
    double m_top = -cadcam::GeometryConstants<double>::noDistance;
};

/// Where a fitted arc is no band of a torus, the points that it stands for are taken.
void ReadFittedWall(Conversion& conversion, std::span<const Point> points, double fitTolerance)
{
    const cadcam::kx2dContour<double> fitted =
        cadcam::kxPolyLineArcFitter(largestFittedRadius, true)
            .Fit2dPolyline(cadcam::kx2dPolyLine<double>({points.begin(), points.end()}), std::abs(fitTolerance));
    auto first = points.begin();
    for (const auto& element : fitted.GetElements())
    {
        const auto last =
            std::find_if(first, points.end(),
                         [&](const Point& point) { return (point - element->GetEndPoint()).Length() <= tolerance; });
        if (last == points.end())
            throw misc::kxException(0, L"Contour to primitive conversion failed, but could not find point of failure");
        const auto* arc = dynamic_cast<const Arc*>(element.Get());
        if (arc && !BulgesOutwards(*arc))
            conversion.ReadPoints({first, last + 1});
        else
            conversion.Read(*element);
        first = last;
    }
}

/// Arcs are fitted to the walls between faces alone. One that took in a face, too, would hollow out the body above it.
void ReadFitted(Conversion& conversion, std::span<const Point> points, double fitTolerance)
{
    const auto isFace = [](const Point& from, const Point& to) { return to.y - from.y <= level; };
    for (auto first = points.begin(); first + 1 != points.end();)
    {
        auto last = std::adjacent_find(first, points.end(), isFace);
        if (last == points.end())
            --last;
        if (last != first)
            ReadFittedWall(conversion, {first, last + 1}, fitTolerance);
        if (last + 1 != points.end())
        {
            conversion.ReadPoints({last, last + 2});
            ++last;
        }
        first = last;
    }
}

} // namespace

void kxContour2PrimitiveConversion::ConvertGeometry(const cadcam::kx2dGeometry<double>& profile, double axialOffset,
                                                    std::uint32_t attribute, kxPrimitiveVector* output, double,
                                                    bool rejectWideArcs)
{
    Conversion conversion(output->GetTolerance(), axialOffset, attribute, rejectWideArcs);
    conversion.Read(profile);
    conversion.Write(*output);
}

void kxContour2PrimitiveConversion::ConvertPolyline(const cadcam::kx2dPolyLine<double>& profile, double axialOffset,
                                                    std::uint32_t attribute, kxPrimitiveVector* output,
                                                    double fitTolerance, bool rejectWideArcs)
{
    const auto& points = profile.GetPoints();
    const auto falls = [](const Point& from, const Point& to) { return to.y < from.y - tolerance; };
    Conversion conversion(output->GetTolerance(), axialOffset, attribute, rejectWideArcs);
    if (points.size() < 2 || std::ranges::adjacent_find(points, falls) != points.end())
        conversion.ReadPoints(points);
    else
        ReadFitted(conversion, points, fitTolerance);
    conversion.Write(*output);
}

} // namespace cc
