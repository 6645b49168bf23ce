/*
 * Defines fixed views as pairs of perpendicular vectors, which in the isometric one are not of
 * unit length.
 */
#pragma once

#include "mmedia/scene/SceneTypes.h"

namespace mmedia
{

struct StandardView
{
    Point3d direction; ///< from the centre to the eye
    Point3d up;
};

namespace standardView
{
inline constexpr StandardView front{{0, -1, 0}, {0, 0, 1}};
inline constexpr StandardView back{{0, 1, 0}, {0, 0, 1}};
inline constexpr StandardView top{{0, 0, 1}, {0, 1, 0}};
inline constexpr StandardView bottom{{0, 0, -1}, {0, -1, 0}};
inline constexpr StandardView left{{-1, 0, 0}, {0, 0, 1}};
inline constexpr StandardView right{{1, 0, 0}, {0, 0, 1}};
// Up is perpendicular to the direction here too: -1 - 1 + 2 = 0.
inline constexpr StandardView isometric{{1, -1, 1}, {-1, 1, 2}};
} // namespace standardView

} // namespace mmedia
