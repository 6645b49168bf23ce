#include "cc/primitives/contact/RetractFromTriangle.h"

#include "cc/primitives/shapes/kxCollMesh.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

constexpr double precisionOfTravel = 1e-7;

} // namespace

double RetractFromTriangle(kxCollPrimitiveGeo& primitive, const kxCollPrimitiveGeo::Point& direction,
                           const collTri& triangle)
{
    const double length = direction.Length();
    if (!(length > 0.0 && std::isfinite(length)))
        throw CollCoreException(kxcollCoreException::collisionCore, L"Invalid move.");

    const kxFrame start = primitive.GetPosition();
    const auto frameAfter = [&](double travel)
    {
        kxFrame frame = start;
        frame.SetOrigin(start.GetOrigin() + travel * direction);
        return frame;
    };
    const auto collidesAfter = [&](double travel)
    {
        primitive.SetPosition(frameAfter(travel));
        return primitive.CheckTriangle(triangle).collides;
    };
    if (!collidesAfter(0.0))
        return 0.0;

    // Beyond this travel the triangle lies behind the ball that holds the primitive.
    const double precision = precisionOfTravel / length;
    double farthest = 0.0;
    for (std::size_t i = 0; i < 3; ++i)
        farthest = std::max(farthest, DotProduct(triangle.GetVertex(i) - start.GetOrigin(), direction) / length);
    double free = (farthest + primitive.GetEnclosingRadius()) / length + precision;
    double colliding = 0.0;

    // The last contact of a move is mostly right, but that of one which grazes the triangle can be far from where the
    // primitive at rest comes free. So the search sets out from there in growing steps, and halves what it has
    // enclosed.
    constexpr int maxProbes = 200;
    primitive.SetMotion(kxFrameMove(start, frameAfter(free)));
    double step = 0.8 * precision;
    double probe = free * primitive.CheckTriangle(triangle).end + 0.5 * step;
    for (int i = 0; i < maxProbes && free - colliding > precision; ++i, step *= 2.0)
    {
        if (!(probe > colliding && probe < free))
            probe = 0.5 * (colliding + free);
        const bool collides = collidesAfter(probe);
        (collides ? colliding : free) = probe;
        probe += collides ? step : -step;
    }
    primitive.SetPosition(frameAfter(free));
    return free;
}

double RetractMesh(kxCollMesh& mesh, const kxCollPrimitiveGeo::Point& direction,
                   const cadcam::kx3dBoundingBox<double>& obstacleBox)
{
    const kxFrame start = mesh.GetPosition();
    const auto frameAfter = [&](double travel)
    {
        kxFrame frame = start;
        frame.SetOrigin(start.GetOrigin() + travel * direction);
        return frame;
    };
    mesh.SetPosition(start);
    if (!mesh.Check().collides)
        return 0.0;

    // Two things that touch are apart after a way as long as both together.
    const double length = mesh.GetBoundingBox().GetDiagonal() + std::abs(direction.x) * obstacleBox.GetSizeX() +
                          std::abs(direction.y) * obstacleBox.GetSizeY() +
                          std::abs(direction.z) * obstacleBox.GetSizeZ() + precisionOfTravel;
    mesh.SetMotion(kxFrameMove(start, frameAfter(length)));
    const double travel = length * mesh.Check().end + precisionOfTravel;
    mesh.SetPosition(frameAfter(travel));
    return travel;
}

} // namespace cc
