/*
 * Finds the outline that a mesh sweeps when it is turned about z and makes a revolved solid of it.
 * The mesh goes to the simulation object in single precision together with a box, a tolerance and
 * options; the outline comes back in pieces, which are closed, united to one contour and turned
 * upright. One entry point does this for a single mesh, the other for the four parts of a tool,
 * with one object that is set up afresh for every mesh. The settings have to be made before the
 * profile is asked for.
 */
#include "cadcam/volumex/kxToolApproximationHelper.h"

#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/contours/repair/kx2dContourGapCloser.h"
#include "cadcam/profiles/kxRevolvedProfileComposition.h"
#include "cadcam/transform/ProfileTransformations.h"
#include "cadcam/volumex/kxVolumexLibrary.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <optional>

namespace cadcam
{

namespace
{

// A share of the box diagonal. With a diagonal of 100 the tolerance is 0.2, profiles are computed
// and united to 0.02, and gaps are closed to 0.01.
constexpr float toleranceOfSize = 0.002f;
/// Both as shares of that tolerance.
constexpr float profileShare = 0.1f;
constexpr float gapShare = 0.05f;

// Lets GetRotationalProfile treat both precisions alike. Here nothing needs converting.
misc::kxAutoPointer<kxTMesh<float>> ToFloatMesh(const misc::kxAutoPointer<kxTMesh<float>>& mesh)
{
    return mesh;
}

// The copy keeps the units, but its coordinates are rounded to single precision.
misc::kxAutoPointer<kxTMesh<float>> ToFloatMesh(const misc::kxAutoPointer<kxTMesh<double>>& mesh)
{
    misc::kxAutoPointer<kxTMesh<float>> copy(new kxTMesh<float>(mesh->GetUnits()));
    CopyMeshData(*mesh, *copy);
    return copy;
}

// Pieces that stay apart, for instance with an empty stretch of z between them, leave more than
// one contour and throw. So does an empty list, which leaves none.
kx2dContour<double> Unite(const kxVolumex::Pieces& pieces, float tolerance)
{
    std::vector<kx2dContour<double>> united;
    for (const kx2dContour<float>& piece : pieces)
    {
        // The gaps are closed in double precision and before uniting, which works on closed
        // outlines.
        const std::vector closed{kx2dContourGapCloser::CloseGaps(
            kx2dContourUtils::ConvertContourType<float, double>(piece), gapShare * tolerance, true)};
        // The first piece has nothing to be united with and starts the result.
        united = united.empty() ? closed
                                : kxRevolvedProfileComposition::UniteProfiles(united, closed, profileShare * tolerance);
    }
    if (united.size() != 1)
        throw misc::kxException(0, L"Error in kxToolApproximationHelper<T>::CreateGenericRevolvedTool: Rotational "
                                   L"profile of mesh does not contain exactly one contour.");
    return united.front();
}

} // namespace

template <class T>
kx2dContour<double> kxToolApproximationHelper<T>::GetRotationalProfile(const MeshPointer& mesh, kxVolumex& volumex,
                                                                       const HeightRange& range)
{
    // The mesh must not be null here; the callers see to that.
    const misc::kxAutoPointer<kxTMesh<float>> floatMesh = ToFloatMesh(mesh);
    kxVolumex::Point lower = floatMesh->GetBoundingBox().min, upper = floatMesh->GetBoundingBox().max;
    // The infinite defaults change nothing. A mesh from 0 to 50 with a range from 10 up gives a
    // box from 10 to 50; x and y keep their full extent.
    lower.z = std::max(lower.z, static_cast<float>(range.lo));
    upper.z = std::min(upper.z, static_cast<float>(range.hi));
    // Measured after the cut, so a short stretch of a long mesh gets a finer tolerance.
    const float tolerance = toleranceOfSize * (upper - lower).Length();

    volumex.SetBox(true, lower, upper);
    volumex.SetModelOption(3);
    volumex.SetTolerance(tolerance);
    volumex.SetFirstProfileOption(2);
    volumex.SetSecondProfileOption(1);
    volumex.SetMesh(floatMesh, 0, {}, {});
    // A corner at height 30 and radius 5 arrives as (30, 5) and leaves this method as (5, 30).
    const kx2dContour<double> lying = Unite(*volumex.GetRotationalProfile(profileShare * tolerance), tolerance);
    // Together they exchange x and y.
    return MirrorContour(RotateContour(lying, 90), false);
}

template <class T>
auto kxToolApproximationHelper<T>::CreateRevolvedSolidDefinition(const MeshPointer& mesh, measures::Units units,
                                                                 const HeightRange& range, kxVolumex* volumex)
    -> SolidPointer
{
    if (!mesh || mesh->GetTriangleCount() == 0)
        return SolidPointer(new kxRevolvedSolidDefinition<T>(units));
    // Stays empty when the caller brings an object. Otherwise it lives to the end of the method,
    // because the object belongs to it.
    std::optional<kxVolumexLibrary> library;
    const kx2dContour<double> profile =
        GetRotationalProfile(mesh, volumex ? *volumex : library.emplace().GetObject(), range);
    return SolidPointer(
        new kxRevolvedSolidDefinition<T>(kx2dContourUtils::ConvertContourType<double, T>(profile), mesh->GetUnits()));
}

template <class T>
misc::kxAutoPointer<kxGenericRevolvedTool>
kxToolApproximationHelper<T>::CreateGenericRevolvedTool(const MeshPointer& cuttingPart,
                                                        const MeshPointer& nonCuttingPart, const MeshPointer& arbor,
                                                        const MeshPointer& holder, measures::Units units)
{
    using Solid = kxRevolvedSolidDefinition<double>;
    // Loaded once for the four parts, before a mesh is looked at.
    const kxVolumexLibrary library;
    const auto revolve = [&](const MeshPointer& mesh)
    { return mesh ? Solid(GetRotationalProfile(mesh, library.GetObject(), {}), mesh->GetUnits()) : Solid(units); };
    // Braces, because they fix the order.
    return misc::kxAutoPointer(new kxGenericRevolvedTool{kxTool::Holder(revolve(holder)), kxTool::Arbor(revolve(arbor)),
                                                         kxNonCuttingPartDefinition<double>(revolve(nonCuttingPart)),
                                                         kxCuttingPartDefinition<double>(revolve(cuttingPart)), units});
}

// The members are defined in this source, so other element types would not link.
template class kxToolApproximationHelper<float>;
template class kxToolApproximationHelper<double>;

} // namespace cadcam
