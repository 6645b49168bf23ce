/*
 * Supplies the meshes and the random placements that the tests share. Share puts a mesh on the
 * heap, Optimise builds the grid over such meshes, and MakeScenes collects the finished scenes. A
 * test then takes a scene, picks a frame near its triangles and, from that frame, a move; the
 * source of random numbers comes from the caller.
 */
#pragma once

#include "cc/operations/mesh/CollOptMesh.h"
#include "cc/primitives/placement/kxFrameMove.h"
#include "misc/progress/kxUpdateHandlerExecutant.h"
#include "support/Random.h"
#include "support/Surfaces.h"

#include <string>

using Point = cadcam::kxTPoint3d<double>;
using Mesh = cadcam::kxTMesh<double>;

inline const Point up(0.0, 0.0, 1.0);
inline const Point alongX(1.0, 0.0, 0.0);

// Each call makes an object of its own, even for the same mesh, which the cache tests rely on to
// get two different keys.
inline misc::kxAutoPointer<const Mesh> Share(const Mesh& mesh)
{
    return misc::kxAutoPointer<const Mesh>(new Mesh(mesh));
}

inline misc::kxAutoPointer<const cc::CollOptMesh> Optimise(const cc::CollOptMesh::Meshes& meshes)
{
    interact::kxUpdateHandlerExecutant progress(L"");
    return misc::kxAutoPointer<const cc::CollOptMesh>(new cc::CollOptMesh(progress, meshes));
}

/// A parallelogram from a corner along two sides.
inline Mesh MakePlate(const Point& corner, const Point& first, const Point& second, unsigned columns, unsigned rows)
{
    return MakeSurface(columns, rows, [&](double u, double v) { return corner + u * first + v * second; });
}

struct Scene
{
    std::string name;
    misc::kxAutoPointer<const cc::CollOptMesh> mesh;

    /// Within a distance of one of the triangles, upright, lying along x, tilted or any way round.
    cc::kxFrame PickFrame(Random& random, double distance) const
    {
        const auto& triangles = mesh->GetTriangles();
        // Needs a mesh with at least one triangle, since the upper bound would be -1 without.
        const Point& vertex = triangles[random.Integer(0, int(triangles.size()) - 1)].GetVertex(0);
        const Point axes[] = {up, alongX, up + random.Point3d<double>(0.5), random.Direction3d<double>()};
        return {vertex + random.Point3d<double>(distance), axes[random.Integer(0, 3)], alongX};
    }

    /// Short or long, or on the spot; straight, turning a little, or by up to 140 degrees.
    static cc::kxFrameMove PickMove(Random& random, const cc::kxFrame& start)
    {
        const double lengths[] = {0.0, 1.0, 10.0, 60.0};
        // Two of the four factors are zero, to keep many moves straight. The others turn by at
        // most 0.2 * 2.4 = 0.48 or 2.4 radians, about 27 and 137 degrees.
        const double turns[] = {0.0, 0.0, 0.2, 1.0};
        const Point direction = random.Integer(0, 3) == 0 ? -start.GetAxis() : random.Direction3d<double>();
        const double turn = turns[random.Integer(0, 3)] * random.Number(0.0, 2.4);
        // A unit vector square to the axis, so that the cosine and sine below turn a unit axis by
        // exactly the angle and keep its length.
        const Point side = CrossProduct(start.GetAxis(), random.Direction3d<double>()).GetNormalized();
        return {start, cc::kxFrame(start.GetOrigin() + lengths[random.Integer(0, 3)] * direction,
                                   std::cos(turn) * start.GetAxis() + std::sin(turn) * side, alongX)};
    }
};

// GoogleTest finds this by argument-dependent lookup and prints the name when it has to show a
// scene.
inline void PrintTo(const Scene& scene, std::ostream* stream)
{
    *stream << scene.name;
}

/// The meshes that are hard on a grid.
inline std::vector<Scene> MakeScenes()
{
    Mesh far = MakeWaves(60.0, 20);
    // Near 7e5 neighbouring doubles lie about 1e-10 apart, so rounding weighs far more here than
    // near the origin.
    for (Point& point : far.ChangePoints())
        point += Point(3e5, -7e5, 1e5);
    const Mesh huge = MakePlate({-300.0, -200.0, -150.0}, {600.0, 50.0, 200.0}, {-30.0, 400.0, 110.0}, 1, 1);
    return {{"fine", Optimise({Share(MakeWaves(30.0, 40))})},
            {"coarse", Optimise({Share(MakeWaves(200.0, 5))})},
            {"flat", Optimise({Share(MakePlate({-30.0, -30.0, 2.0}, {60.0, 0.0, 0.0}, {0.0, 60.0, 0.0}, 20, 20))})},
            {"long and thin", Optimise({Share(MakePlate({}, {0.0, 900.0, 0.0}, {0.01, 0.0, 0.3}, 400, 1))})},
            {"far", Optimise({Share(far)})},
            {"huge among small", Optimise({Share(MakeWaves(40.0, 20)), Share(huge)})},
            {"closed", Optimise({Share(MakeTorusMesh<double>(25.0, 8.0, 30, 16))})}};
}
