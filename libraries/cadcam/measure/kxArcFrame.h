#pragma once

#include "cadcam/geometry/space/kx3dArc.h"

namespace cadcam
{

/// The plane of an arc in space and its sense of travel, for angles about the centre.
template <class T>
class kxArcFrame
{
public:
    /// "Can't build plane." for an arc without a normal.
    explicit kxArcFrame(const kx3dArc<T>& arc);

    /// From the centre to a point as it is projected onto the plane.
    kxTPoint3d<T> GetVectorTo(const kxTPoint3d<T>& point) const
    {
        // Far from the origin the plane's offset would be less exact.
        const kxTPoint3d<T> vector = point - m_center;
        return vector - DotProduct(m_normal, vector) * m_normal;
    }
    /// How far to travel from the start to the direction of a vector in the plane: degrees in [0, 360).
    T GetTurn(const kxTPoint3d<T>& vector) const;
    /// The radius vector in the direction of a vector, however short that is.
    kxTPoint3d<T> GetRadiusVector(const kxTPoint3d<T>& vector) const;

private:
    kxTPoint3d<T> m_center;
    kxTPoint3d<T> m_normal; ///< of unit length
    kxTPoint3d<T> m_start;
    kxTPoint3d<T> m_across; ///< the start vector a quarter turn on
};

extern template class kxArcFrame<float>;
extern template class kxArcFrame<double>;

} // namespace cadcam
