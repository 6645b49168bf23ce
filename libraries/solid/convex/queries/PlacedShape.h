#pragma once

#include "solid/convex/shapes/DT_Complex.h"

namespace convex
{

/// A shape under a placement and grown by a margin: all that the queries need to know of an object.
struct PlacedShape
{
    /// The convex, ready for queries. Of a complex shape it is what every element gets of the margin.
    DT_Convex convex;
    const DT_Complex* complex = nullptr;
    DT_Placement placement;
    /// UniformScale of the placement.
    double scale = 1;
    /// From the placement's origin to the convex's centre, so that moving doesn't add up errors.
    Vector toCentre;

    /// Only of a complex shape. Without an inverse, under a placement that flattens, it isn't finite.
    DT_Placement inverse;
    /// Lengths in the shape's own frame are at least this many times as long in the world.
    double leastScale = 1;

    /// No point is farther from the middle than this.
    double size = 0;

    /// Stands anew. The convex is the one in the shape's own frame, of which this shape's was made.
    void SetPlacement(const DT_Convex& own, const DT_Placement& newPlacement);
    /// Keeps the orientation.
    void MoveTo(const Vector& origin);
    /// By an ellipsoid in the world.
    void Grow(const Matrix& semiAxes);
};

/// The convex of a complex shape is a point.
PlacedShape Place(const DT_Convex& convex, const DT_Complex* complex, const DT_Placement& placement,
                  const DT_Margin& margin);

/// In the world.
AxisBox BoxOf(const PlacedShape& shape);

/// Elements of a mesh, one at a time, as convexes.
class PlacedElement
{
public:
    explicit PlacedElement(const PlacedShape& mesh) : m_mesh(mesh), m_convex(mesh.convex) {}

    const DT_Convex& Get(std::uint32_t element)
    {
        m_mesh.complex->Place(element, m_mesh.placement, m_convex, m_polygon);
        return m_convex;
    }
    std::uint32_t GetNumber(std::uint32_t element) const { return m_mesh.complex->GetNumber(element); }

    /// Hands an element to a test. One that is too vast to be measured as a whole from within reach of a place goes in
    /// parts, until the test holds for one of them.
    bool TestNearby(std::uint32_t element, const Vector& place, double reach,
                    const std::function<bool(const DT_Convex&)>& test);

private:
    const PlacedShape& m_mesh;
    DT_Convex m_convex;
    DT_Complex::DT_Polytope m_polygon;
};

} // namespace convex
