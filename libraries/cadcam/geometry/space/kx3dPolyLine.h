/*
 * Turns the generic polyline into one in space, built on lines, that presents itself to geometry
 * visitors.
 */
#pragma once

#include "cadcam/geometry/generic/kxPolyLineBase.h"
#include "cadcam/geometry/space/kx3dLine.h"

namespace cadcam
{

template <class T>
class kx3dPolyLine : public kxPolyLineBase<kx3dSpace<T>>
{
public:
    using kxPolyLineBase<kx3dSpace<T>>::kxPolyLineBase;

    void AcceptConstVisitor(kx3dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
};

} // namespace cadcam
