/*
 * Turns the generic contour into one in space that presents itself to geometry visitors.
 */
#pragma once

#include "cadcam/geometry/generic/kxContourBase.h"

namespace cadcam
{

template <class T>
class kx3dContour : public kxContourBase<kx3dSpace<T>>
{
public:
    void AcceptConstVisitor(kx3dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
};

} // namespace cadcam
