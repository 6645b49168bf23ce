/*
 * Makes a contour of the plane visitable as its own kind; all its other behaviour comes from the
 * shared contour base.
 */
#pragma once

#include "cadcam/geometry/generic/kxContourBase.h"

namespace cadcam
{

template <class T>
class kx2dContour : public kxContourBase<kx2dSpace<T>>
{
public:
    void AcceptVisitor(kx2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptConstVisitor(kx2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
};

} // namespace cadcam
