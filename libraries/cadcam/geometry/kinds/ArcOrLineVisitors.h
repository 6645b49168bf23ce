#pragma once

#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"

namespace cadcam
{

/// Tells whether a geometry is an arc or a line: after it was accepted one of the two pointers is
/// set, good as long as the geometry lives. Any other kind throws "Not implemented" and changes
/// neither.
template <class Visitor, class Line, class Arc>
class kxArcOrLineVisitor : public Visitor
{
public:
    using Visitor::Visit;

    void Visit(Line& line) override
    {
        visitedLine = &line;
        visitedArc = nullptr;
    }
    void Visit(Arc& arc) override
    {
        visitedLine = nullptr;
        visitedArc = &arc;
    }

    Line* visitedLine = nullptr;
    Arc* visitedArc = nullptr;
};

template <class T>
using kx2dArcOrLineConstVisitor =
    kxArcOrLineVisitor<kx2dGeometryConstVisitorParam<T>, const kx2dLine<T>, const kx2dArc<T>>;

template <class T>
using kx3dArcOrLineVisitor = kxArcOrLineVisitor<kx3dGeometryConstVisitorParam<T>, const kx3dLine<T>, const kx3dArc<T>>;

/// The geometry itself when it is an arc, null for a line.
template <class T>
const kx2dArc<T>* FindArc(const kx2dGeometry<T>& geometry)
{
    kx2dArcOrLineConstVisitor<T> kind;
    geometry.AcceptConstVisitor(kind);
    return kind.visitedArc;
}

} // namespace cadcam
