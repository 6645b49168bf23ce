#include "cadcam/wildmagic/Triangulation.h"

#include "cadcam/geometry/Areas.h"
#include "cadcam/wildmagic/kxWMException.h"

#include <libwildmagic/Wm5TriangulateEC.h>

#include <algorithm>
#include <cmath>

namespace WMAdapter
{

using namespace cadcam;

namespace
{

using Outline = kx2dPolyLine<double>;
using Indices = std::vector<int>;

bool HasArea(const Outline& outline, double thinnest)
{
    const auto& box = outline.GetBoundingBox();
    return outline.GetPoints().size() >= 3 && GetSignedArea(outline) != 0 &&
           std::min(box.GetSizeX(), box.GetSizeY()) > thinnest;
}

std::vector<Triangle2d<double>> Triangulate(std::vector<Outline> polygon)
{
    double area = 0;
    std::vector<Wm5::Vector2<double>> positions;
    std::vector<Indices> outlines;
    for (Outline& outline : polygon)
    {
        // The border runs counter-clockwise, holes clockwise.
        if ((GetSignedArea(outline) > 0) != outlines.empty())
            outline.Reverse();
        area += GetSignedArea(outline);
        Indices& indices = outlines.emplace_back();
        for (std::size_t i = 1; i < outline.GetPoints().size(); ++i)
            if (const auto& point = outline.GetPoints()[i]; point != outline.GetPoints()[i - 1])
            {
                indices.push_back(static_cast<int>(positions.size()));
                positions.emplace_back(point.x, point.y);
            }
    }
    std::vector<Indices*> holes;
    for (std::size_t i = 1; i < outlines.size(); ++i)
        holes.push_back(&outlines[i]);

    // Plain floating point can't tell when corners lie on one line, and then fills holes. With this, what is
    // nearly so is decided by exact arithmetic.
    constexpr double uncertainty = 1e-10;
    Indices corners;
    Wm5::TriangulateEC<double>(positions, Wm5::Query::QT_FILTERED, uncertainty, outlines[0], holes, corners);

    std::vector<Triangle2d<double>> triangles(corners.size() / 3);
    double covered = 0;
    for (std::size_t i = 0; i < 3 * triangles.size(); ++i)
    {
        const Wm5::Vector2<double>& position = positions.at(corners[i]);
        triangles[i / 3][i % 3] = {position.X(), position.Y()};
    }
    for (const auto& [a, b, c] : triangles)
        covered += GetArea(a, b, c);
    // Wild Magic doesn't notice when the outlines are not what it needs.
    if (!(std::abs(covered - area) <= 1e-6 * GetArea(polygon[0])))
        throw kxWMException(7053);
    return triangles;
}

} // namespace

template <class T>
std::vector<Triangle2d<T>> TriangulatePolygon(const std::vector<kx2dPolyLine<T>>& polygon)
{
    std::vector<Outline> outlines;
    for (const kx2dPolyLine<T>& source : polygon)
    {
        Outline outline;
        for (const kxTPoint2d<T>& point : source.GetPoints())
            outline.GetPoints().emplace_back(point.x, point.y);
        if (HasArea(outline, GeometryConstants<T>::relativeTolerance))
            outlines.push_back(std::move(outline));
        else if (outlines.empty())
            return {};
    }
    if (outlines.empty())
        return {};

    std::vector<Triangle2d<T>> triangles;
    try
    {
        const auto narrow = [](const kxTPoint2d<double>& point) { return kxTPoint2d<T>(T(point.x), T(point.y)); };
        for (const auto& [a, b, c] : Triangulate(std::move(outlines)))
            triangles.push_back({narrow(a), narrow(b), narrow(c)});
    }
    catch (...)
    {
        throw kxWMException(7053);
    }
    return triangles;
}

template std::vector<Triangle2d<float>> TriangulatePolygon(const std::vector<kx2dPolyLine<float>>&);
template std::vector<Triangle2d<double>> TriangulatePolygon(const std::vector<kx2dPolyLine<double>>&);

} // namespace WMAdapter
