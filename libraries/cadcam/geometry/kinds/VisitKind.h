#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "cadcam/geometry/space/kx3dGeometry.h"

namespace cadcam
{

/// Calls the function with the geometry as the kind that it is: a line, an arc, a polyline, a
/// contour or a point. For code that has an overload for each kind. Curves without a kind of their
/// own throw "Not implemented".
template <class T, class Function>
void VisitKind(const kx2dGeometry<T>& geometry, const Function& function)
{
    class Visitor final : public kx2dGeometryConstVisitor<T>
    {
    public:
        explicit Visitor(const Function& function) : m_function(function) {}

        void Visit(const kx2dCurve<T>&) override { ThrowNotImplemented(); }
        void Visit(const kx2dPolyLine<T>& polyLine) override { m_function(polyLine); }
        void Visit(const kx2dContour<T>& contour) override { m_function(contour); }
        void Visit(const kx2dArc<T>& arc) override { m_function(arc); }
        void Visit(const kx2dLine<T>& line) override { m_function(line); }
        void Visit(const kx2dPoint<T>& point) override { m_function(point); }

    private:
        const Function& m_function;
    };
    Visitor visitor(function);
    geometry.AcceptConstVisitor(visitor);
}

/// A helix throws "Not implemented".
template <class T, class Function>
void VisitKind(const kx3dGeometry<T>& geometry, const Function& function)
{
    class Visitor final : public kx3dGeometryConstVisitor<T>
    {
    public:
        explicit Visitor(const Function& function) : m_function(function) {}

        void Visit(const kx3dPolyLine<T>& polyLine) override { m_function(polyLine); }
        void Visit(const kx3dContour<T>& contour) override { m_function(contour); }
        void Visit(const kx3dHelix<T>&) override { ThrowNotImplemented(); }
        void Visit(const kx3dArc<T>& arc) override { m_function(arc); }
        void Visit(const kx3dLine<T>& line) override { m_function(line); }
        void Visit(const kx3dPoint<T>& point) override { m_function(point); }

    private:
        const Function& m_function;
    };
    Visitor visitor(function);
    geometry.AcceptConstVisitor(visitor);
}

} // namespace cadcam
