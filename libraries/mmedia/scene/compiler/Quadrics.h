#pragma once

#include "mmedia/scene/SceneTypes.h"

#include <memory>

struct GLUquadric;

/// GLU's round bodies, which stand along z.
namespace mmedia
{

struct QuadricDeleter
{
    void operator()(GLUquadric* quadric) const;
};
using Quadric = std::unique_ptr<GLUquadric, QuadricDeleter>;

enum class Normals
{
    Outwards,
    Inwards
};

/// Filled, with smooth normals.
Quadric MakeQuadric(Normals normals);

/// The rotation that turns z onto the direction; none for the zero vector.
Matrix GetRotationFromZ(const Point3d& direction);

} // namespace mmedia
