#pragma once

#include "cadcam/geometry/bounds/kx2dBoundingBox.h"
#include "cadcam/geometry/plane/Visitors2d.h"

namespace cadcam
{

[[noreturn]] void ThrowNotImplemented();

/// A geometry of the plane: point, line, arc, polyline or contour. Code that depends on the kind
/// dispatches through a visitor. Several threads may read a geometry at once.
template <class T>
class kx2dGeometry
{
public:
    virtual ~kx2dGeometry() = default;

    virtual void AcceptVisitor(kx2dGeometryVisitor<T>& visitor) = 0;
    virtual void AcceptConstVisitor(kx2dGeometryConstVisitor<T>& visitor) const = 0;

    /// Good until the geometry changes, as the end points are.
    virtual const kx2dBoundingBox<T>& GetBoundingBox() const = 0;
    virtual const kxTPoint2d<T>& GetStartPoint() const = 0;
    virtual const kxTPoint2d<T>& GetEndPoint() const = 0;

    /// Whether no gap is larger than the tolerance.
    virtual bool IsContinuous(T tolerance) const = 0;
    virtual T GetLength() const = 0;
    /// Turns the direction of travel. A point refuses with "Not implemented".
    virtual void Reverse() { ThrowNotImplemented(); }

protected:
    kx2dGeometry() = default;
    kx2dGeometry(const kx2dGeometry&) = default;
    kx2dGeometry(kx2dGeometry&&) = default;
    kx2dGeometry& operator=(const kx2dGeometry&) = default;
    kx2dGeometry& operator=(kx2dGeometry&&) = default;
};

/// A curve of no kind of its own, which the library's visitors refuse.
template <class T>
class kx2dCurve : public kx2dGeometry<T>
{
public:
    void AcceptVisitor(kx2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptConstVisitor(kx2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
};

} // namespace cadcam
