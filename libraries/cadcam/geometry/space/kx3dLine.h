/*
 * Turns the generic line into one in space that presents itself to geometry visitors.
 */
#pragma once

#include "cadcam/geometry/generic/kxLineBase.h"

namespace cadcam
{

template <class T>
class kx3dLine : public kxLineBase<kx3dSpace<T>>
{
public:
    using kxLineBase<kx3dSpace<T>>::kxLineBase;

    void AcceptConstVisitor(kx3dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
};

} // namespace cadcam
