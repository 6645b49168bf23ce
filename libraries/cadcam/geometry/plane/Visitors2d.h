#pragma once

namespace cadcam
{

template <class T>
class kx2dGeometry;
template <class T>
class kx2dCurve;
template <class T>
class kx2dPolyLine;
template <class T>
class kx2dContour;
template <class T>
class kx2dArc;
template <class T>
class kx2dLine;
template <class T>
class kx2dPoint;

/// Visits a geometry that it may change.
template <class T>
class kx2dGeometryVisitor
{
public:
    virtual ~kx2dGeometryVisitor() = default;

    virtual void Visit(kx2dCurve<T>& curve) = 0;
    virtual void Visit(kx2dPolyLine<T>& polyLine) = 0;
    virtual void Visit(kx2dContour<T>& contour) = 0;
    virtual void Visit(kx2dArc<T>& arc) = 0;
    virtual void Visit(kx2dLine<T>& line) = 0;
    virtual void Visit(kx2dPoint<T>& point) = 0;
};

template <class T>
class kx2dGeometryConstVisitor
{
public:
    virtual ~kx2dGeometryConstVisitor() = default;

    virtual void Visit(const kx2dCurve<T>& curve) = 0;
    virtual void Visit(const kx2dPolyLine<T>& polyLine) = 0;
    virtual void Visit(const kx2dContour<T>& contour) = 0;
    virtual void Visit(const kx2dArc<T>& arc) = 0;
    virtual void Visit(const kx2dLine<T>& line) = 0;
    virtual void Visit(const kx2dPoint<T>& point) = 0;
};

} // namespace cadcam
