#pragma once

#include "cadcam/cutters/kx2dCutter.h"

namespace intersect
{

template <class T>
class kx2dCutterFactory
{
public:
    /// The cutter that covers what is as near to the geometry as the radius, measured across it: a disc
    /// for a point, a rectangle for a line, a strip for an arc. Other kinds throw "Not implemented".
    static misc::kxAutoPointer<kx2dCutter<T>> CreateCutter(const cadcam::kx2dGeometry<T>& geometry, T radius);
};

extern template class kx2dCutterFactory<float>;
extern template class kx2dCutterFactory<double>;

} // namespace intersect
