#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cc/primitives/kxPrimitiveVector.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <sstream>

/// A solid of revolution by its profile, x the radius and y the height, judged by brute force on fine chords.
class Section
{
public:
    using Point = cadcam::kxTPoint2d<double>;
    using Test = std::function<bool(const Point&)>;

    static constexpr double chordError = 2e-4;

    /// The ends of an open profile go level to the axis.
    explicit Section(const cadcam::kx2dContour<double>& profile)
    {
        for (const auto& element : profile.GetElements())
        {
            const auto chords = cadcam::kx2dGeometryPolygonizer<double>::ToPolyLine(*element, chordError);
            m_joints.push_back(element->GetStartPoint());
            m_points.insert(m_points.end(), chords.GetPoints().begin(), chords.GetPoints().end());
        }
        m_joints.push_back(profile.GetEndPoint());
        if ((m_points.front() - m_points.back()).Length() > 1e-9)
        {
            m_points.insert(m_points.begin(), {0.0, m_points.front().y});
            m_points.push_back({0.0, m_points.back().y});
        }
    }

    /// From the surface; negative inside.
    double GetDistance(const Point& point) const
    {
        double nearest = 1e300;
        bool isInside = false;
        for (std::size_t i = 1; i < m_points.size(); ++i)
        {
            const Point& a = m_points[i - 1];
            const Point along = m_points[i] - a;
            const double square = along.x * along.x + along.y * along.y;
            if (square == 0.0 || std::max(a.x, m_points[i].x) < 1e-9)
                continue;
            const Point to = point - a;
            const Point gap = to - std::clamp((to.x * along.x + to.y * along.y) / square, 0.0, 1.0) * along;
            nearest = std::min(nearest, gap.x * gap.x + gap.y * gap.y);
            if ((a.y > point.y) != (m_points[i].y > point.y) && along.x * to.y / along.y > to.x)
                isInside = !isInside;
        }
        return (isInside ? -1.0 : 1.0) * std::sqrt(nearest);
    }

    /// From where two elements meet.
    double GetJointDistance(const Point& point) const
    {
        double nearest = 1e300;
        for (const Point& joint : m_joints)
            nearest = std::min(nearest, (point - joint).Length());
        return nearest;
    }

    /// Mostly within a reach of the surface or of a joint, else anywhere level with one.
    Point Sample(Random& random, double reach) const
    {
        const int i = random.Integer(1, int(m_joints.size()) - 1);
        Point point = m_joints[i - random.Integer(0, 1)];
        const int kind = random.Integer(0, 4);
        if (kind == 0)
            point.x *= random.Number(0.0, 1.0);
        else if (kind == 1)
            point = m_joints[i - 1] + random.Number(0.0, 1.0) * (m_joints[i] - m_joints[i - 1]);
        else if (kind == 2)
            point = m_points[random.Integer(0, int(m_points.size()) - 1)];
        const double angle = random.Number(0.0, 2.0 * std::numbers::pi);
        point += random.Number(0.0, reach) * Point(std::cos(angle), std::sin(angle));
        return {std::abs(point.x), point.y};
    }

    /// Whether a solid is this one, offset by a distance. Grown, it holds all within the distance and nothing beyond
    /// the excess. Shrunk, it holds all that is twice as deep, and away from the joints all that is deeper; and nothing
    /// beyond the excess.
    testing::AssertionResult IsOffset(const Test& contains, double offset, double excess, double slack, Random& random,
                                      int samples) const
    {
        for (int i = 0; i < samples; ++i)
        {
            const Point point = Sample(random, 3.0 * (std::abs(offset) + slack));
            const double distance = GetDistance(point);
            const bool isAtJoint = offset < 0.0 && GetJointDistance(point) < -3.0 * offset;
            const bool isNeeded = distance < (isAtJoint ? 2.0 * offset : offset) - slack;
            if (isNeeded ? !contains(point) : distance > excess + slack && contains(point))
                return testing::AssertionFailure() << (isNeeded ? "lacks " : "holds ") << point.x << ", " << point.y
                                                   << " at the distance " << distance << ", offset by " << offset;
        }
        return testing::AssertionSuccess();
    }

    std::string Describe() const
    {
        std::ostringstream text;
        for (const Point& joint : m_joints)
            text << "(" << joint.x << ", " << joint.y << ")";
        return text.str();
    }

private:
    std::vector<Point> m_points;
    std::vector<Point> m_joints;
};

/// By a level speck of a triangle, since hollow primitives know no points. They stand at the default frame.
inline bool Contains(const cc::kxPrimitiveVector& primitives, const Section::Point& point)
{
    const cc::collTri::Point corners[] = {
        {point.x, 0.0, point.y}, {point.x + 1e-7, 0.0, point.y}, {point.x, 1e-7, point.y}};
    const cc::collTri speck(corners, corners + 1, corners + 2);
    return std::ranges::any_of(primitives,
                               [&](const auto& primitive) { return primitive->CheckTriangle(speck).collides; });
}

/// Draws profiles.
class ProfilePen
{
public:
    using Point = Section::Point;

    explicit ProfilePen(const Point& start = {0.0, 0.0}) : m_at(start), m_written(start) {}

    /// Writes each height from now on in full, as a float or to some decimals. What is drawn level is so only nearly.
    void RoundHeights(Random& random) { m_rounding = &random; }

    ProfilePen& Line(double x, double y)
    {
        const Point from = m_written;
        return Add(new cadcam::kx2dLine<double>(from, MoveTo(x, y)));
    }
    /// A positive sweep, in degrees, turns left.
    ProfilePen& Arc(double x, double y, double sweep)
    {
        const Point from = m_written;
        const Point to = MoveTo(x, y);
        const Point half = 0.5 * (to - from);
        const Point center = from + half + (1.0 / std::tan(sweep * std::numbers::pi / 360.0)) * Point(-half.y, half.x);
        return Add(new cadcam::kx2dArc<double>(center, from, to, sweep < 0.0));
    }

    const Point& At() const { return m_at; }
    const cadcam::kx2dContour<double>& Get() const { return m_contour; }

private:
    const Point& MoveTo(double x, double y)
    {
        m_at = m_written = {x, y};
        const int form = m_rounding ? m_rounding->Integer(3, 7) : 7;
        if (form == 6)
            m_written.y = float(y);
        else if (form < 6)
            m_written.y = std::round(y * std::pow(10.0, form)) / std::pow(10.0, form);
        return m_written;
    }

    ProfilePen& Add(cadcam::kx2dGeometry<double>* element)
    {
        m_contour.AddGeometry(cadcam::kx2dContour<double>::Element(element));
        return *this;
    }

    Random* m_rounding = nullptr;
    Point m_at;
    Point m_written;
    cadcam::kx2dContour<double> m_contour;
};

/// A holder from the axis to the axis with steps, cones, fillets, bulges and grooves, at least 8 wide. Some have a bore
/// from the top, and some of these a rounded floor.
inline cadcam::kx2dContour<double> MakeRandomHolderProfile(Random& random)
{
    ProfilePen pen;
    pen.Line(random.Number(8.0, 14.0), 0.0);
    if (random.Flip())
        pen.RoundHeights(random);
    const bool hasArcs = random.Integer(0, 3) > 0;
    bool mayStep = false;
    for (int i = random.Integer(1, 6); i > 0; --i)
    {
        const auto [x, y] = pen.At();
        const double size = random.Number(0.5, 3.0);
        const int kind = random.Integer(0, hasArcs ? 6 : 2);
        if (kind == 0 && mayStep)
            pen.Line(random.Number(8.0, 25.0), y);
        if (kind <= 1)
            pen.Line(pen.At().x, y + random.Number(0.3, 12.0));
        else if (kind == 2)
            pen.Line(random.Number(8.0, 25.0), y + random.Number(0.5, 10.0));
        else if (kind == 3)
            pen.Line(x, y + 1.0).Arc(x, y + 1.0 + 2.0 * size, -180.0).Line(x, y + 2.0 + 2.0 * size);
        else if (kind == 4)
            pen.Arc(x + size, y + size, random.Flip() ? 90.0 : -90.0)
                .Line(x + size, y + size + random.Number(0.2, 4.0));
        else
            pen.Arc(x, y + 4.0 * size, random.Number(10.0, 90.0) * (kind == 5 ? 1.0 : -1.0));
        mayStep = true;
    }
    const double top = pen.At().y;
    if (random.Integer(0, 2) > 0)
        return pen.Line(0.0, top).Get();
    const double bore = random.Number(1.0, 4.0);
    const double floor = top * random.Number(0.2, 0.8);
    const double corner = hasArcs && random.Flip() ? 0.5 * std::min(bore, top - floor) : 0.0;
    pen.Line(bore + random.Integer(0, 1) * 0.5, top).Line(bore, floor + corner);
    if (corner > 0.0)
        pen.Arc(bore - corner, floor, -90.0);
    return pen.Line(0.0, floor).Get();
}
