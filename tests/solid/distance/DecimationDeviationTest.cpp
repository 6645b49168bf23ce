#include "cadcam/mesh/decimation/kxMeshDecimator.h"
#include "solid/distance/kxSolidDistCalcMesh.h"
#include "support/Random.h"
#include "support/Surfaces.h"

#include <gtest/gtest.h>

TEST(DecimatedMesh, HasEveryOriginalVertexWithinTheTolerance)
{
    Random random(1);
    cadcam::kxTMesh<double> rough = MakeWaves(30.0, 50);
    for (auto& point : rough.ChangePoints())
        point += random.Point3d<double>(0.02);
    const std::pair<cadcam::kxTMesh<double>, double> cases[] = {{MakeTorusMesh<double>(40.0, 15.0, 120, 60), 0.2},
                                                                {MakeWaves(60.0, 70), 0.05},
                                                                {rough, 0.1},
                                                                {MakeTorusMesh<double>(40.0, 15.0, 200, 100), 2.0}};

    for (const bool vertexMode : {true, false})
        for (const auto& [original, tolerance] : cases)
        {
            cadcam::kxTMesh<double> mesh = original;
            OpenMeshUtils::kxMeshDecimator::DecimateMesh(mesh, tolerance, vertexMode, nullptr);
            EXPECT_LT(mesh.GetTriangleCount(), original.GetTriangleCount() * 2 / 3);
            const double deviation = solid::kxSolidMaxDevCalcMeshMesh(original, mesh).GetDistance();
            EXPECT_LT(deviation, tolerance + 1e-5) << vertexMode;
            EXPECT_GT(deviation, 0.2 * tolerance) << vertexMode;
        }
}
