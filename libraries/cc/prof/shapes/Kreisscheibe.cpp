#include "cc/prof/shapes/Kreisscheibe.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/profile/ProfileRoutines.h"

namespace prof
{

Kreisscheibe::Kreisscheibe(double radius, double axialPosition)
    : Kegelstumpf(0.0, radius, radius, axialPosition), m_radius(radius)
{
}

double Kreisscheibe::RadiusAtHeight(double) const
{
    throw WerkzeugFehler();
}

int Kreisscheibe::ClassifyPoint(const double* surfacePoint, const double* edge, const double* motion, int sense) const
{
    const double radius = Length2d(surfacePoint);
    const double outward[3] = {surfacePoint[0], surfacePoint[1], 0.0};
    if (std::abs(motion[2]) < 1e-9)
    {
        // The disc moves in its own plane. An edge that leaves the plane is met nowhere but at its end.
        return SideCode(edge[2]) != 0 ? 0 : ClassifySurfaceNormals(outward, nullptr, edge);
    }
    const double face[3] = {0.0, 0.0, sense * motion[2] > 0.0 ? 1.0 : -1.0};
    return ClassifySurfaceNormals(face, radius >= m_radius - 1e-9 ? outward : nullptr, edge);
}

} // namespace prof
