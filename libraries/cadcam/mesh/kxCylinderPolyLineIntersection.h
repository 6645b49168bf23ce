#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/mesh/kxTMesh.h"
#include "misc/errors/kxException.h"
#include "misc/files/kxFileName.h"

namespace intersect
{

/// The closed, metric mesh of a round bar about the X axis that is cut to a profile. The profile lies in the XZ plane
/// and cuts along Y.
///
/// The bar is as thick along Y as the profile reaches from the axis. A larger radius flattens its two surfaces: each
/// is moved towards the other by the excess.
class kxCylinderPolyLineIntersection
{
public:
    using Mesh = cadcam::kxTMesh<double>;

    /// For an object without a mesh. A constructor that returns leaves none.
    struct InitializationException : misc::kxTypedException<InitializationException>
    {
        InitializationException();
    };
    struct ToleranceException : misc::kxTypedException<ToleranceException>
    {
        ToleranceException();
    };
    /// The radius is smaller than the profile needs, by the tolerance or more.
    struct RadiusException : misc::kxTypedException<RadiusException>
    {
        RadiusException(double profileRadius, double radius);
    };
    /// The tolerance would allow facets of more than 90 degrees.
    struct StepSizeException : misc::kxTypedException<StepSizeException>
    {
        StepSizeException();
    };

    /// The profile is closed and simple. Radius 0 is the smallest that holds it. What lies outside the two heights,
    /// or further below or above Z = 0 than the two limits, is cut off. kxException for a tolerance so fine that it
    /// takes more than 100,000 facets.
    kxCylinderPolyLineIntersection(const cadcam::kx2dPolyLine<double>& profile, double tolerance, double radius,
                                   double heightLimit1, double heightLimit2, double zLimitLow, double zLimitHigh);

    /// Shared, so Grow and Shrink change it.
    void GetResultingMesh(misc::kxAutoPointer<Mesh>& mesh) const { mesh = m_resultingMesh; }

    /// Moves all points away from the plane Y = 0.
    void Grow(double distance);
    /// Moves them back; does nothing where that is more than they have grown.
    void Shrink(double distance);

    /// As text STL files with fixed names. The first leaves its name in the argument.
    void WriteResultingMesh(misc::kxFileName& directory) const;
    void WriteAllMeshes(const misc::kxFileName& directory) const;
    static void WriteMesh(const misc::kxFileName& file, const Mesh& mesh);

    static double GetStepAngleDegrees(double tolerance, double radius);
    /// The Z of the point of a circle that lies so many degrees from the Y axis.
    static double GetLevelHeight(double radius, double angle);

private:
    void MoveAlongY(double distance);

    Mesh m_rootMesh{measures::Units::METRIC}; ///< the profile in bands along X, facing +Y
    Mesh m_positiveTopMesh{measures::Units::METRIC};
    Mesh m_negativeTopMesh{measures::Units::METRIC};
    Mesh m_sideWalls{measures::Units::METRIC};
    misc::kxAutoPointer<Mesh> m_resultingMesh;
    double m_accumulatedOffset = 0;
};

} // namespace intersect
