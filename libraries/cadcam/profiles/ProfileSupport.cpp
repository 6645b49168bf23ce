/*
 * Gives the profile sources a debug warning, a per-thread count of nested repairs, and a
 * correction for arcs that pass half a circle by rounding.
 */
#include "cadcam/profiles/ProfileSupport.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "platform/Messages.h"

namespace cadcam::profiles
{
namespace
{

constexpr int deepestRecursion = 6;
// One count per thread, so repairs that run in parallel don't use up each other's depth.
thread_local int recursionDepth = 0;

} // namespace

void Warn(const std::wstring& function, const std::wstring& warning)
{
    platform::WriteDebugOutput(L"cadcam::" + function + L":\tWarning: " + warning + L" !!\n");
}

RecursionGuard::RecursionGuard()
{
    ++recursionDepth;
}

RecursionGuard::~RecursionGuard()
{
    --recursionDepth;
}

bool RecursionGuard::IsTooDeep() const
{
    // Six guards may be held at once, and the seventh is too deep.
    return recursionDepth > deepestRecursion;
}

template <class T>
void TrimHalfCircle(typename kx2dContour<T>::Element& element, std::type_identity_t<T> tolerance)
{
    const auto* const arc = dynamic_cast<const kx2dArc<T>*>(&*element);
    if (!arc || !(std::abs(arc->GetSweepAngle()) > 180))
        return;
    const kxTPoint2d<T> center = (arc->GetStartPoint() + arc->GetEndPoint()) / T(2);
    const kxTPoint2d<T> radius = arc->GetStartPoint() - center;
    // The middle of the chord serves as the new center. A true 270 degree arc of radius 1 reaches
    // 1.71 from there against a radius of 0.71, so it stays.
    if ((arc->GetMiddlePoint() - center).Length() <= radius.Length() + tolerance)
        element = typename kx2dContour<T>::Element(new kx2dArc<T>(center, radius.Length(), GetPolarAngleDeg2d(radius),
                                                                  std::copysign(T(180), arc->GetSweepAngle()),
                                                                  arc->GetStartPoint(), arc->GetEndPoint()));
}

template void TrimHalfCircle<float>(kx2dContour<float>::Element&, float);
template void TrimHalfCircle<double>(kx2dContour<double>::Element&, double);

} // namespace cadcam::profiles
