#pragma once

#include "cadcam/geometry/generic/kxLineBase.h"

namespace cadcam
{

template <class T>
class kx2dLine : public kxLineBase<kx2dSpace<T>>
{
public:
    using kxLineBase<kx2dSpace<T>>::kxLineBase;

    void AcceptVisitor(kx2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptConstVisitor(kx2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    /// From start to end in degrees, in [0, 360); 0 for a line without length.
    T GetDirectionAngle() const;
};

} // namespace cadcam
