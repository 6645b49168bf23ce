#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "cadcam/geometry/space/kx3dObject.h"

namespace cadcam
{

/// A point or curve in space: point, line, arc, helix, polyline or contour.
template <class T>
class kx3dGeometry : public kx3dObject<T>
{
public:
    void AcceptVisitor(kx3dObjectVisitor<T>& visitor) const override { visitor.Visit(*this); }
    virtual void AcceptConstVisitor(kx3dGeometryConstVisitor<T>& visitor) const = 0;
    void AcceptVisitor(kx3dGeometryConstVisitor<T>& visitor) const { AcceptConstVisitor(visitor); }

    /// Good until the geometry changes, as the end point is.
    virtual const kxTPoint3d<T>& GetStartPoint() const = 0;
    virtual const kxTPoint3d<T>& GetEndPoint() const = 0;

    /// Whether no gap is larger than the tolerance.
    virtual bool IsContinuous(T tolerance) const = 0;
    virtual T GetLength() const = 0;
    /// Turns the direction of travel. A point and a helix refuse with "Not implemented".
    virtual void Reverse() { ThrowNotImplemented(); }
};

} // namespace cadcam
