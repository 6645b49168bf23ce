#pragma once

#include "cadcam/geometry/space/kx3dGeometry.h"

namespace cadcam
{

/// A helix, which the library hands on but computes little with: its end points are what it was
/// given, it has no bounding box and can't be reversed.
template <class T>
class kx3dHelix : public kx3dGeometry<T>
{
public:
    struct Parameters
    {
        kxTPoint3d<T> center;
        kxTPoint3d<T> radiusVector; ///< its length is the radius
        kxTPoint3d<T> axis;
        T sweepAngle = 0; ///< degrees
        T height = 0;     ///< the rise over the whole sweep
        T additional = 0;
    };

    kx3dHelix() = default;
    kx3dHelix(const Parameters& parameters, const kxTPoint3d<T>& start, const kxTPoint3d<T>& end)
        : m_parameters(parameters), m_start(start), m_end(end)
    {
    }

    void AcceptConstVisitor(kx3dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    const Parameters& GetParameters() const { return m_parameters; }
    /// The rise of a full turn.
    T GetPitch() const { return m_parameters.height * 360 / m_parameters.sweepAngle; }

    /// "Bounding box for 3d Helix not implemented"
    const kx3dBoundingBox<T>& GetBoundingBox() const override;
    const kxTPoint3d<T>& GetStartPoint() const override { return m_start; }
    const kxTPoint3d<T>& GetEndPoint() const override { return m_end; }
    bool IsContinuous(T) const override { return true; }
    T GetLength() const override;

private:
    Parameters m_parameters;
    kxTPoint3d<T> m_start;
    kxTPoint3d<T> m_end;
};

extern template class kx3dHelix<float>;
extern template class kx3dHelix<double>;

} // namespace cadcam
