#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"

#include <string>

/// What the sources of this folder share.
namespace cadcam::profiles
{

/// One line of debug output.
void Warn(const std::wstring& function, const std::wstring& warning);

/// Repairing a profile composes its pieces, and composing repairs. Each turn of that ring holds one of these,
/// and gives up when too many are held on its thread.
class RecursionGuard
{
public:
    RecursionGuard();
    ~RecursionGuard();
    RecursionGuard(const RecursionGuard&) = delete;
    RecursionGuard& operator=(const RecursionGuard&) = delete;

    bool IsTooDeep() const;
};

template <class T>
bool IsEmpty(const kx2dContour<T>& profile)
{
    return profile.GetElements().empty();
}

/// Exactly. An empty profile isn't.
template <class T>
bool IsRing(const kx2dContour<T>& profile)
{
    return !IsEmpty(profile) && profile.IsClosed();
}

template <class T>
bool AreWithin(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, T tolerance)
{
    return (a - b).SquaredLength() <= tolerance * tolerance;
}

/// An arc that turns by more than half a circle can't be swept. One that does so only by rounding, and runs within the
/// tolerance of a half circle, becomes that.
template <class T>
void TrimHalfCircle(typename kx2dContour<T>::Element& element, std::type_identity_t<T> tolerance);

/// Keeps the cyclic order.
template <class T>
void RotateToStartAt(kx2dContour<T>& profile, typename kx2dContour<T>::Elements::const_iterator first)
{
    auto& elements = profile.ChangeElements();
    elements.splice(elements.end(), elements, elements.begin(), first);
}

} // namespace cadcam::profiles
