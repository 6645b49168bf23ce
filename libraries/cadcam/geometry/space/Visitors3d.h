#pragma once

namespace cadcam
{

template <class T>
class kx3dObject;
template <class T>
class kx3dGeometry;
template <class T>
class kx3dShape;
template <class T>
class kxTMesh;
template <class T>
class kxTOrderedPntCloud;

template <class T>
class kx3dPolyLine;
template <class T>
class kx3dContour;
template <class T>
class kx3dHelix;
template <class T>
class kx3dArc;
template <class T>
class kx3dLine;
template <class T>
class kx3dPoint;

template <class T>
class kxBox;
template <class T>
class kxCylinder;
template <class T>
class kxCone;
template <class T>
class kxClosedTorus;
template <class T>
class kxTruncatedCone;
template <class T>
class kxSphere;

/// Sees the family of an object. Who needs the kind dispatches once more through the family's visitor.
template <class T>
class kx3dObjectVisitor
{
public:
    virtual ~kx3dObjectVisitor() = default;

    virtual void Visit(const kx3dShape<T>& shape) = 0;
    virtual void Visit(const kxTMesh<T>& mesh) = 0;
    virtual void Visit(const kxTOrderedPntCloud<T>& cloud) = 0;
    virtual void Visit(const kx3dGeometry<T>& geometry) = 0;
};

template <class T>
class kx3dGeometryConstVisitor
{
public:
    virtual ~kx3dGeometryConstVisitor() = default;

    virtual void Visit(const kx3dPolyLine<T>& polyLine) = 0;
    virtual void Visit(const kx3dContour<T>& contour) = 0;
    virtual void Visit(const kx3dHelix<T>& helix) = 0;
    virtual void Visit(const kx3dArc<T>& arc) = 0;
    virtual void Visit(const kx3dLine<T>& line) = 0;
    virtual void Visit(const kx3dPoint<T>& point) = 0;
};

/// A cone comes as the truncated cone that it is; the visit of a cone serves direct calls only.
template <class T>
class kx3dShapeVisitor
{
public:
    virtual ~kx3dShapeVisitor() = default;

    virtual void Visit(const kxBox<T>& box) = 0;
    virtual void Visit(const kxCylinder<T>& cylinder) = 0;
    virtual void Visit(const kxCone<T>& cone) = 0;
    virtual void Visit(const kxClosedTorus<T>& torus) = 0;
    virtual void Visit(const kxTruncatedCone<T>& cone) = 0;
    virtual void Visit(const kxSphere<T>& sphere) = 0;
};

} // namespace cadcam
