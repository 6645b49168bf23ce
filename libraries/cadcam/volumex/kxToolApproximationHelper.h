#pragma once

#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"
#include "cadcam/volumex/kxVolumex.h"

#include <limits>

namespace cadcam
{

/// Turns meshes of tool parts into revolved solids that enclose them. The rotational profile comes from the sibling
/// simulation library; where that is needed and can't be had, the errors of kxVolumexLibrary are thrown.
template <class T>
class kxToolApproximationHelper
{
public:
    using MeshPointer = misc::kxAutoPointer<kxTMesh<T>>;
    using SolidPointer = misc::kxAutoPointer<kxRevolvedSolidDefinition<T>>;

    /// The stretch of the z axis that counts; all of it unless said otherwise.
    struct HeightRange
    {
        T lo = -std::numeric_limits<T>::infinity();
        T hi = std::numeric_limits<T>::infinity();

        static HeightRange From(T lo) { return {.lo = lo}; }
        static HeightRange UpTo(T hi) { return {.hi = hi}; }
    };

    /// Good to 0.2 % of the mesh's size; x is the radius and y the height. kxException unless it is one contour.
    static kx2dContour<double> GetRotationalProfile(const MeshPointer& mesh, kxVolumex& volumex,
                                                    const HeightRange& range);

    /// In the units of the mesh. No mesh, or one without triangles, gives an empty solid in the given units and needs
    /// no library. Without an object the library is loaded.
    static SolidPointer CreateRevolvedSolidDefinition(const MeshPointer& mesh, measures::Units units,
                                                      const HeightRange& range, kxVolumex* volumex = nullptr);

    /// A part without a mesh is empty.
    static misc::kxAutoPointer<kxGenericRevolvedTool>
    CreateGenericRevolvedTool(const MeshPointer& cuttingPart, const MeshPointer& nonCuttingPart,
                              const MeshPointer& arbor, const MeshPointer& holder, measures::Units units);
};

extern template class kxToolApproximationHelper<float>;
extern template class kxToolApproximationHelper<double>;

} // namespace cadcam
