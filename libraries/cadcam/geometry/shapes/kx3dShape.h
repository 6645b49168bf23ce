#pragma once

#include "cadcam/geometry/bounds/kxPublishedValue.h"
#include "cadcam/geometry/space/kx3dObject.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "misc/memory/kxAutoPointer.h"

#include <concepts>

namespace cadcam
{

/// Shapes take their points as coordinates or as pointers. The second kind of constructor is a
/// template, so that braces always mean coordinates.
template <class Pointer, class T>
concept PointPointer = std::same_as<Pointer, misc::kxAutoPointer<kx3dPoint<T>>>;

/// A solid body: box, sphere, closed torus, cylinder or truncated cone. Sizes are taken as they are.
template <class T>
class kx3dShape : public kx3dObject<T>
{
public:
    void AcceptVisitor(kx3dObjectVisitor<T>& visitor) const override { visitor.Visit(*this); }
    virtual void AcceptVisitor(kx3dShapeVisitor<T>& visitor) const = 0;

    const kx3dBoundingBox<T>& GetBoundingBox() const override
    {
        return m_box.Get([this] { return CalculateBoundingBox(); });
    }

    bool IsValid() const { return true; }
    virtual T GetVolume() const = 0;
    virtual T GetSurfaceArea() const = 0;

protected:
    /// A shape keeps the coordinates, not the point.
    static kxTPoint3d<T> CoordinatesOf(const misc::kxAutoPointer<kx3dPoint<T>>& point)
    {
        return point->GetStartPoint();
    }

    virtual kx3dBoundingBox<T> CalculateBoundingBox() const = 0;
    /// After every change.
    void InvalidateBox() { m_box.Invalidate(); }

private:
    kxPublishedValue<kx3dBoundingBox<T>> m_box;
};

} // namespace cadcam
