/*
 * Stores a placement and turns it into a matrix. The constructor refuses numbers that aren't
 * finite before it normalises the two directions; the setters refuse them too, but SetAxis stores
 * its vector as given. ToMatrix derives the two missing columns from the axis and the reference
 * direction on each call, so a new axis needs no further update.
 */
#include "cc/primitives/placement/kxFrame.h"

#include "cc/primitives/kxcollCoreException.h"

#include <cmath>

namespace cc
{

namespace
{

using Point = kxFrame::Point;

const Point& RequireFinite(const Point& point)
{
    if (!(std::isfinite(point.x) && std::isfinite(point.y) && std::isfinite(point.z)))
        throw CollCoreException(0, L"Invalid placement");
    return point;
}

Point GetSideDirection(const Point& axis, const Point& reference)
{
    // Compared with squared lengths, so the axis counts as parallel when its tip lies within 1e-12
    // of the reference direction or its opposite. The cross product is then too short to give a
    // dependable direction.
    constexpr double parallel = 1e-24;
    if (reference == Point(1.0, 0.0, 0.0))
    {
        if ((axis - reference).SquaredLength() <= parallel)
            return {0.0, 0.0, -1.0};
        if ((axis + reference).SquaredLength() <= parallel)
            return {0.0, 0.0, 1.0};
    }
    return CrossProduct(axis, reference).GetNormalized();
}

} // namespace

kxFrame::kxFrame(const Point& origin, const Point& axis, const Point& referenceDirection)
    : m_origin(RequireFinite(origin)), m_axis(RequireFinite(axis)),
      m_referenceDirection(RequireFinite(referenceDirection))
{
    m_axis.Normalize();
    m_referenceDirection.Normalize();
}

void kxFrame::SetOrigin(const Point& origin)
{
    m_origin = RequireFinite(origin);
}

void kxFrame::SetAxis(const Point& axis)
{
    m_axis = RequireFinite(axis);
}

cadcam::kxMatrix<double, 4, 4> kxFrame::ToMatrix() const
{
    const Point y = GetSideDirection(m_axis, m_referenceDirection);
    const Point x = CrossProduct(y, m_axis).GetNormalized();
    const Point* columns[] = {&x, &y, &m_axis, &m_origin};
    cadcam::kxMatrix<double, 4, 4> matrix;
    for (std::size_t row = 0; row < 3; ++row)
        for (std::size_t column = 0; column < 4; ++column)
            matrix(row, column) = (*columns[column])[row];
    return matrix;
}

} // namespace cc
