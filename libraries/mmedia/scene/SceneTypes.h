#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"
#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "misc/memory/kxAutoPointer.h"
#include "misc/text/kxstring.h"

#include <array>
#include <cmath>
#include <cstdint>

/// The values that the whole view is made of. It works in float.
namespace mmedia
{

using misc::kxAutoPointer;
using misc::kxstring;

using Point2d = cadcam::kxTPoint2d<float>;
using Point3d = cadcam::kxTPoint3d<float>;
using Matrix = cadcam::kxMatrix<float, 4, 4>;
using DoubleMatrix = cadcam::kxMatrix<double, 4, 4>;
using BoundingBox = cadcam::kx3dBoundingBox<float>;

/// Red, green and blue, and then alpha; usually from 0 to 1.
using RgbColor = std::array<float, 3>;
using RgbaColor = std::array<float, 4>;

/// The name of a display list or texture that isn't there.
inline constexpr std::uint32_t noGLName = 0xFFFFFFFF;

/// Where in the window something stands.
enum class CrossPosition : std::int32_t
{
    BottomLeft = 0,
    BottomRight = 1,
    BottomCenter = 2,
    TopLeft = 3,
    TopRight = 4,
    TopCenter = 5
};

/// How colours and settings are compared.
inline bool AreAlike(float a, float b)
{
    return std::abs(a - b) <= 1e-6;
}

inline bool AreAlike(const RgbColor& a, const RgbColor& b)
{
    return AreAlike(a[0], b[0]) && AreAlike(a[1], b[1]) && AreAlike(a[2], b[2]);
}

/// A misc::kxException that has only a text.
[[noreturn]] void ThrowViewError(const kxstring& message);

} // namespace mmedia
