#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

namespace cadcam
{

/// Drops the points of a polyline that lie in the direction in which it goes on anyway. From a kept
/// point a cone holds the directions that pass the following points near enough; the point before the
/// one that leaves it, or that comes back, is kept next.
template <class T>
class kx2dPolyReductor
{
public:
    /// The polyline must outlive the reductor. A fifth of the tolerance is added to it.
    kx2dPolyReductor(kx2dPolyLine<T>& polyLine, T tolerance) : m_polyLine(polyLine), m_tolerance(T(1.2) * tolerance) {}

    /// In three passes, and then drops points that are as close as the tolerance to the one before.
    void Reduce();

private:
    void ReducePass();
    void RemoveClosePoints();

    kx2dPolyLine<T>& m_polyLine;
    T m_tolerance;
};

extern template class kx2dPolyReductor<float>;
extern template class kx2dPolyReductor<double>;

} // namespace cadcam
