/*
 * Picks the cutter by the concrete type of a geometry: a generic lambda goes to VisitKind, and its
 * compile-time branches create the matching class.
 */
#include "cadcam/cutters/kx2dCutterFactory.h"

#include "cadcam/cutters/kx2dArcStripCutter.h"
#include "cadcam/cutters/kx2dCircleCutter.h"
#include "cadcam/cutters/kx2dRectangleCutter.h"
#include "cadcam/geometry/kinds/GeometryKinds.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dPoint.h"

namespace intersect
{

using namespace cadcam;

template <class T>
misc::kxAutoPointer<kx2dCutter<T>> kx2dCutterFactory<T>::CreateCutter(const kx2dGeometry<T>& geometry, T radius)
{
    // The branches create different classes, so the result leaves the lambda through this base
    // pointer.
    kx2dCutter<T>* cutter = nullptr;
    const auto create = [&](const auto& kind)
    {
        using Kind = std::remove_cvref_t<decltype(kind)>;
        if constexpr (IsPoint<Kind>)
            cutter = new kx2dCircleCutter<T>(kind, radius);
        else if constexpr (IsLine<Kind>)
            cutter = new kx2dRectangleCutter<T>(kind, radius);
        else if constexpr (IsArc<Kind>)
            cutter = new kx2dArcStripCutter<T>(kind, radius);
        else
            ThrowNotImplemented();
    };
    VisitKind(geometry, create);
    // Takes over the new cutter. An unsupported kind has thrown before this line, with nothing
    // allocated.
    return misc::kxAutoPointer<kx2dCutter<T>>(cutter);
}

template class kx2dCutterFactory<float>;
template class kx2dCutterFactory<double>;

} // namespace intersect
